// The form of a payment between the customer's wallet and one of their own bank accounts.
import type { ComponentChildren } from 'preact';
import { UiProductSelect } from '~/morvel_controls/ui_product_select/ui_product_select';
import { filterProducts } from '~/morvel_core/product/filter_products';
import type { Product } from '~/morvel_core/product/product';
import { InputBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormControl } from '~/ravel_app/forms/form_control';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { AmountBlock, PurposeBlock } from '~/wallet/widgets/payment_fields';
import { productChanges } from '~/wallet/widgets/product_changes';
import { isUl } from '~/wallet/widgets/view_rows/row_conditions';
import { PaymentEditPage } from './edit_page';

export abstract class OwnAccountEditPage extends PaymentEditPage {
  /** The document's field for the account. Also the key of its label and errors. */
  abstract readonly accountField: string;
  /**
   * Name of the right that decides which accounts the customer can select. Rights are rules from the configuration or
   * the bank.
   */
  abstract readonly accountRight: string;
  /** Empty, because the payee is always the customer. */
  readonly payeeFields = [];
  readonly account = new FormControl<Product>();
  private readonly accounts = new FormControl<readonly Product[]>();
  /**
   * Number of the account that was selected last, or that the document names. If this account isn't in the list, no
   * other account is selected in its place.
   */
  private accountNumber: unknown;

  /** Returns the inputs for the account and the wallet, payer first. */
  abstract buildPayerAndPayee(account: ComponentChildren): ComponentChildren;

  override onInitPage(): void {
    super.onInitPage();
    // If the document couldn't be loaded, select no account yet. Otherwise the customer's only account would be
    // selected, and would stay selected even if the document, once it is loaded, names another account.
    if (this.isMissing) return;
    if (!isUl()) this.purpose.setValue(this.l10n('purposeInitText'));
    this.offerAccounts();
    this.subscriptions.add(productChanges().subscribe(() => this.offerAccounts()));
  }

  buildFields(): ComponentChildren {
    const { l10n, accountField, account, accounts, amount, purpose } = this;
    return (
      <>
        {this.buildPayerAndPayee(
          <InputBlock label={l10n(accountField)}>
            <UiProductSelect name={accountField} control={account} items={accounts} />
          </InputBlock>,
        )}
        <AmountBlock control={amount} />
        {isUl() && <PurposeBlock control={purpose} hint={false} />}
      </>
    );
  }

  validateFields(): void {
    if (!this.account.value) this.reject({ code: 'account_nullable', field: this.accountField });
    if (!this.amount.value) this.reject({ code: 'nullable', field: 'amount' });
  }

  override serializeFields(): Dictionary {
    return dictionary(super.serializeFields(), { [this.accountField]: this.account.value?.number ?? null });
  }

  /**
   * Updates the list of accounts. The selected account stays selected, with its current balance. If no account was
   * selected yet, selects the account that the document names. If the document names none and the list contains only
   * one account, selects that account.
   */
  private offerAccounts(): void {
    this.accountNumber = this.account.value?.number || this.accountNumber || this.fields[this.accountField];
    const accounts = filterProducts(this.accountRight);
    this.accounts.setValue(accounts);
    const chosen = accounts.find(({ number }) => number === this.accountNumber);
    this.account.setValue(!this.accountNumber && accounts.length === 1 ? accounts[0] : chosen);
  }
}
