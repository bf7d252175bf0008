// The page on which the customer orders a notice of the wallet's operations in a period. The notice can also cover a
// wallet that has been closed.
import type { ComponentChildren } from 'preact';
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { CbrpmProductSelect } from '~/morvel_controls/ui_product_select/cbrpm_product_select';
import { PetitionField } from '~/morvel_core/petitions/petition_field';
import { CbrPm } from '~/morvel_core/product/cbr_pm';
import type { Product } from '~/morvel_core/product/product';
import { InputBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { localDateFormat } from '~/ravel_app/date_utils/date_format';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { logFailure } from '~/toolkit/log_failure';
import { firstDay } from '~/wallet/core/history/first_day';
import { type ClosedWallet, getClosedAccountInfo } from '~/wallet/core/wallet/closed_wallets';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { productChanges } from '~/wallet/widgets/product_changes';
import { OrderPage } from './order_page';

export class NoticePage extends OrderPage {
  private readonly walletId = new PetitionField('walletId');
  private readonly fromDate = new PetitionField('fromDate', 'date');
  private readonly toDate = new PetitionField('toDate', 'date');
  private readonly account = new FormControl<Product>();
  private readonly accounts = new FormControl<readonly Product[]>([]);
  private readonly minDate = new FormControl<Date>();
  private readonly maxDate = new FormControl<Date>();

  override onInitPage(): void {
    super.onInitPage();
    this.subscriptions.add(this.account.valueChanges.subscribe((account) => this.setPeriod(account as CbrPm)));
    this.offerAccounts();
    this.subscriptions.add(productChanges().subscribe(() => this.offerAccounts()));
  }

  /** Fills the list of wallets once the customer's wallet is known. Later calls do nothing. */
  private offerAccounts(): void {
    const { wallet } = this;
    if (!wallet || this.account.value) return;
    this.accounts.setValue([wallet]);
    this.account.setValue(wallet);
    const offer = (closed: readonly ClosedWallet[]) => this.accounts.setValue([wallet, ...closed.map(toProduct)]);
    // If the closed wallets can't be loaded, only log the failure, because the customer can still choose the current
    // wallet.
    this.subscriptions.add(
      getClosedAccountInfo(Injector.get(WalletState)).subscribe({
        next: offer,
        error: (error) => logFailure('The closed wallets could not be loaded', error),
      }),
    );
  }

  buildFields(): ComponentChildren {
    const { l10n, wallet, account, accounts, fromDate, toDate, minDate, maxDate } = this;
    return (
      <>
        <InputBlock label={l10n('account')}>
          <CbrpmProductSelect
            name="account"
            cbrPm={wallet}
            control={account}
            items={accounts}
            placeholder={l10n('accountPlaceholder')}
          />
        </InputBlock>
        <InputBlock label={l10n('date')}>
          <UiDateRange name="date" control={fromDate} endDate={toDate} minDate={minDate} maxDate={maxDate} />
        </InputBlock>
      </>
    );
  }

  override validateForm(): void {
    if (!this.walletId.value) this.reject({ code: 'nullable', field: 'account' });
    if (!this.fromDate.value || !this.toDate.value) this.reject({ code: 'nullable', field: 'date' });
  }

  /** Selects the longest period that can be ordered for the wallet, and allows no dates outside it. */
  private setPeriod({ id, startDate, endDate, agreementDate = '' }: CbrPm): void {
    const start = startDate ?? firstDay(localDateFormat.parse(agreementDate));
    const end = endDate ?? new Date();
    this.walletId.setValue(id);
    for (const control of [this.minDate, this.fromDate]) control.setValue(start);
    for (const control of [this.maxDate, this.toDate]) control.setValue(end);
  }
}

/**
 * Converts a closed wallet to a product, which the customer can select. Because of the state "notActive", no balance is
 * shown for it.
 */
const toProduct = ({ walletId: id, walletNumber: account, ...period }: ClosedWallet) =>
  new CbrPm({ id, account, state: 'notActive', actualDateTime: '', ...period });
