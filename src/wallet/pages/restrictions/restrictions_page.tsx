// The restrictions that authorities have laid on the customer's wallet.
import type { ComponentChildren } from 'preact';
import { finalize } from 'rxjs';
import { ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { Toast } from '~/ravel_app/toast/toast';
import { State } from '~/toolkit/state';
import { getRestrictions, type RestrictionDto } from '~/wallet/core/customer_restrictions';
import { WalletState } from '~/wallet/core/wallet_state';
import css from './restrictions_page.module.css';

export class RestrictionsPage extends UnSubscriber(L10n(OnInitPage(State))) {
  private restrictions: readonly RestrictionDto[] = [];
  private isLoading = true;

  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.text('title'));
    if (!Injector.get(WalletState).getLastWalletState()) {
      this.fail();
      return;
    }
    const loading = getRestrictions().pipe(finalize(this.endLoading));
    const show = (restrictions: readonly RestrictionDto[]) => {
      this.restrictions = restrictions;
    };
    this.subscriptions.add(loading.subscribe({ next: show, error: this.fail }));
  }

  build(): ComponentChildren {
    if (this.isLoading) return <Spinner />;
    return (
      <ul class={css.restrictions}>
        {this.restrictions.map((restriction, index) => (
          <li key={index} class={css.restriction}>
            {restriction.code === 'ARREST' ? this.arrest(restriction) : this.other(restriction)}
          </li>
        ))}
      </ul>
    );
  }

  private arrest({ amount = 0, governmentType, docNumber = '' }: RestrictionDto): ComponentChildren {
    const authority = this.text(`governmentType.${governmentType}`);
    return (
      <>
        <h2 class={css.title}>{this.text('arrest.title')}</h2>
        <p>{this.text('arrest.amount', { amount: amount.toFixed(2).replace('.', ',') })}</p>
        <p>{this.text('arrest.governmentType', { governmentType: authority })}</p>
        <p>{this.text('arrest.docNumber', { docNumber })}</p>
      </>
    );
  }

  private other({ name, docNumber, governmentDocType }: RestrictionDto): ComponentChildren {
    return (
      <>
        {name && <ViewBlock label={this.text('name')} value={name} />}
        {docNumber && <ViewBlock label={this.text('docNumber')} value={docNumber} />}
        {governmentDocType && (
          <ViewBlock
            label={this.text('governmentDocTypeTitle')}
            value={this.text(`governmentDocType.${governmentDocType}`)}
          />
        )}
      </>
    );
  }

  private text(key: string, args?: { readonly [name: string]: string }): string {
    return this.l10n(`wallet_restriction.${key}`, args);
  }

  private readonly endLoading = (): void => {
    this.isLoading = false;
    this.redraw();
  };

  private readonly fail = (): void => {
    this.endLoading();
    Toast.of(this).show(this.l10n('unmappedError'));
  };
}
