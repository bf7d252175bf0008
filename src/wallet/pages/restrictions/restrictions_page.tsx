// Lists the restrictions that authorities have placed on the customer's wallet.
import type { ComponentChildren } from 'preact';
import { EMPTY } from 'rxjs';
import { Page } from '~/ravel_app/async_page/page';
import { getRestrictions, type RestrictionDto } from '~/wallet/core/wallet/customer_restrictions';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';
import { Loaded } from '~/wallet/widgets/loaded';
import { type ViewRow, viewRows } from '~/wallet/widgets/view_rows/view_rows';
import css from './restrictions_page.module.css';

const rows: readonly ViewRow<RestrictionDto>[] = [
  { label: 'name', optional: true },
  { label: 'docNumber', optional: true },
  {
    label: 'governmentDocTypeTitle',
    field: 'governmentDocType',
    names: 'wallet_restriction.governmentDocType',
    optional: true,
  },
];

export class RestrictionsPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('wallet_restriction.title'));
  }

  build(): ComponentChildren {
    // Without a wallet, there is nothing to request, and `Loaded` shows an error.
    const load = (wallet: WalletState) => (wallet.getLastWalletState() ? getRestrictions(wallet) : EMPTY);
    return <Loaded load={load} builder={this.list} />;
  }

  private readonly list = (restrictions: readonly RestrictionDto[]): ComponentChildren => {
    if (restrictions.length === 0) return <p class={css.none}>{this.l10n('wallet_restriction.none')}</p>;
    return (
      <ul class={css.restrictions}>
        {restrictions.map((restriction, index) => (
          <li key={index} class={css.restriction}>
            {restriction.code === 'ARREST'
              ? this.arrest(restriction)
              : viewRows(this, rows, restriction, ['wallet_restriction.'])}
          </li>
        ))}
      </ul>
    );
  };

  private arrest({ amount = 0, governmentType, docNumber = '' }: RestrictionDto): ComponentChildren {
    const text = (key: string, args?: { readonly [name: string]: string }) =>
      this.l10n(`wallet_restriction.${key}`, args);
    const authority = this.l10nOptional(`wallet_restriction.governmentType.${governmentType}`);
    return (
      <>
        <h2 class={css.title}>{text('arrest.title')}</h2>
        <p>{text('arrest.amount', { amount: amount.toFixed(2).replace('.', ',') })}</p>
        {authority && <p>{text('arrest.governmentType', { governmentType: authority })}</p>}
        <p>{text('arrest.docNumber', { docNumber })}</p>
      </>
    );
  }
}
