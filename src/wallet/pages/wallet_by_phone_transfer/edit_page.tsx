// The transfer from the wallet to a person, whose phone number or account number the customer knows.
import type { ComponentChildren } from 'preact';
import { PetitionField } from '~/morvel_core/petitions/petition_field';
import { FormControl } from '~/ravel_app/forms/form_control';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { PaymentEditPage } from '../petition/edit_page';
import { isPhone, PayeeBlock, phoneOf } from '../petition/payee_block';
import { AmountBlock, PayerBlock, PurposeBlock } from '../petition/payment_fields';

export class WalletByPhoneTransferEditPage extends PaymentEditPage {
  /** What the customer enters: it goes into one of the two fields below. */
  readonly payee = new FormControl<string>();
  readonly payeePhone = new PetitionField('payeePhone');
  readonly payeeAccountNumber = new PetitionField('payeeAccountNumber');
  readonly payeeName = new PetitionField('payeeName');
  readonly clientFraudAcknowledge = new PetitionField('clientFraudAcknowledge', 'flag');

  override onInitPage(): void {
    super.onInitPage();
    const { phone } = this.params;
    if (phone) this.payee.setValue(String(phone));
  }

  buildFields(): ComponentChildren {
    return (
      <>
        <PayerBlock wallet={this.wallet} />
        <PayeeBlock control={this.payee} type="account" />
        <AmountBlock control={this.amount} />
        <PurposeBlock control={this.purpose} />
      </>
    );
  }

  validateFields(): void {
    const payee = phoneOf(this.payee.value ?? '');
    if (!payee) this.reject({ code: 'payee_nullable', field: 'payee' });
    else if (isPhone(payee) && payee.length < 11) this.reject({ code: 'phone_format', field: 'payee' });
    else if (!isPhone(payee) && payee.length < 20) this.reject({ code: 'account_format', field: 'payee' });
    if (!this.amount.value) this.reject({ code: 'nullable', field: 'amount' });
  }

  override deserializeFields(fields: Dictionary): void {
    super.deserializeFields(fields);
    this.payee.setValue(this.payeePhone.value || this.payeeAccountNumber.value);
  }

  override serializeFields(): Dictionary {
    const { value = '' } = this.payee;
    this.payeePhone.setValue(isPhone(value) ? phoneOf(value) : undefined);
    this.payeeAccountNumber.setValue(isPhone(value) ? undefined : value);
    const { id: walletId, account: payerAccountNumber } = this.wallet ?? {};
    return dictionary(super.serializeFields(), { walletId, payerAccountNumber, feeAmount: 0 });
  }
}
