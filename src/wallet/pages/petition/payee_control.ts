// The payee of a transfer as the customer enters it: a phone number, or the number of an account or wallet.
import { PetitionField } from '~/morvel_core/petitions/petition_field';
import { normalizePhone } from '~/morvel_core/utils/text_utils';
import type { CombineType } from '~/ravel_app/controls/masks/payee_masks';
import { FormControl } from '~/ravel_app/forms/form_control';

/**
 * What the input accepts besides phone numbers: either account numbers or wallet numbers. `field` is the document's
 * field for such a number, `length` the number's minimum length, and `error` the error code for a number that is too
 * short. `phoneLength` is the minimum length of a phone number in the same input, with its "+".
 */
const kinds = {
  account: { field: 'payeeAccountNumber', length: 20, phoneLength: 11, error: 'account_format' },
  walletId: { field: 'payeeWalletId', length: 55, phoneLength: 12, error: 'wallet_format' },
};

/**
 * The value of the input. `readFields` and `writeFields` copy it from and to the document, which has one field for
 * phone numbers and another field for account or wallet numbers.
 */
export class PayeeControl extends FormControl<string> {
  readonly phone = new PetitionField('payeePhone');
  readonly number: PetitionField;

  constructor(readonly type: CombineType) {
    super();
    this.number = new PetitionField(kinds[type].field);
  }

  /** Whether the value is a phone number. Numbers of accounts and wallets never begin like a phone number. */
  get isPhone(): boolean {
    return /\+7\d{10}|\+[1-689]\d{6,16}|^\+?[789]/.test(this.value ?? '');
  }

  /** The error code if the payee is invalid. */
  get error(): string | undefined {
    const { value = '', isPhone } = this;
    const { length, phoneLength, error } = kinds[this.type];
    if (!value) return 'payee_nullable';
    if (isPhone) return phoneOf(value).length < phoneLength ? 'phone_format' : undefined;
    return value.length < length ? error : undefined;
  }

  /** Copies the payee from the document's fields to the input. */
  readFields(): void {
    this.setValue(this.phone.value || this.number.value);
  }

  writeFields(): void {
    const { value = '', isPhone } = this;
    this.phone.setValue(isPhone ? phoneOf(value) : undefined);
    this.number.setValue(isPhone ? undefined : value);
  }
}

/**
 * Formats a Russian number as "+7" and ten digits, however it was entered. Returns numbers with fewer than 11 digits
 * unchanged.
 */
function phoneOf(payee: string): string {
  return payee.replace(/\D/g, '').length < 11 ? payee : normalizePhone(payee);
}
