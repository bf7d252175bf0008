// The kinds of text inputs, such as amounts and phone numbers. A kind determines the mask, the on-screen keyboard, and
// how the text is converted into the form's value.
import type { Mask } from './mask';
import {
  accountNumber,
  amount,
  amountOf,
  cardAndAccountNumber,
  contract,
  date,
  digits,
  tidyAmount,
} from './number_masks';
import { type CombineType, payee, phone } from './payee_masks';
import { roundedTime, time } from './time_masks';

/**
 * The key of each input kind, with the type of its form value. Applications can add their own kinds to this interface.
 */
export interface InputKinds {
  default: string;
  phone: string;
  phonePlus: string;
  password: string;
  email: string;
  integer: number;
  stringInteger: string;
  amount: number;
  contract: string;
  textarea: string;
  cardAndAccountNumber: string;
  accountNumber: string;
  time: string;
  date: string;
  roundedTime: string;
  walletPhoneAndAccount: string;
}
export type InputKind = keyof InputKinds;

/** An input kind. A text input uses the kind whose `key` is the input's `type`. */
export interface UiInputFormatter {
  key: InputKind;
  mask?: Mask;
  /** The on-screen keyboard, as a value of `inputmode`. */
  keyboardType?: 'numeric' | 'decimal' | 'text' | 'email';
  /** Whether the text can contain line breaks. */
  nullMaxLines?: boolean;
  /** Whether the characters are hidden, as in a password. */
  obscureText?: boolean;
  /** Converts the shown text into the form's value. Returns `undefined` if the text contains no valid value. */
  strToValue: (text: string) => unknown;
  /**
   * Returns the text to show while the field has no focus, for example "7.00" for "7". The form's value stays the same.
   */
  onFocusChange?: (text: string) => string;
}

const unchanged = (text: string) => text;
const withoutBlanks = (text: string) => text.replace(/\s/g, '');
const onlyDigits = (text: string) => text.replace(/\D/g, '');

function wholeNumber(text: string): number | undefined {
  const plain = withoutBlanks(text);
  const value = Number(plain);
  return plain !== '' && Number.isSafeInteger(value) ? value : undefined;
}

/**
 * Removes the space that keyboards add after a suggested address, and the invisible characters that messengers add
 * around a copied address.
 */
const cleanEmail = (text: string) => text.replace(/\p{Cf}/gu, '').trim();

const numeric = (key: InputKind, mask: Mask, strToValue: (text: string) => unknown): UiInputFormatter => ({
  key,
  mask,
  keyboardType: 'numeric',
  strToValue,
});

export const defaultInputFormatter: UiInputFormatter = { key: 'default', strToValue: unchanged };

/** Kinds that are available in every text input. */
export const builtInKinds: readonly UiInputFormatter[] = [
  defaultInputFormatter,
  numeric('phone', phone, onlyDigits),
  numeric('phonePlus', phone, unchanged),
  { key: 'password', obscureText: true, strToValue: unchanged },
  { key: 'email', keyboardType: 'email', strToValue: cleanEmail, onFocusChange: cleanEmail },
  numeric('integer', digits, wholeNumber),
  numeric('stringInteger', digits, withoutBlanks),
  { key: 'amount', mask: amount, keyboardType: 'decimal', strToValue: amountOf, onFocusChange: tidyAmount },
  numeric('contract', contract, unchanged),
  { key: 'textarea', nullMaxLines: true, strToValue: unchanged },
  numeric('cardAndAccountNumber', cardAndAccountNumber, withoutBlanks),
  numeric('accountNumber', accountNumber, withoutBlanks),
  numeric('time', time, withoutBlanks),
  numeric('date', date, withoutBlanks),
];

/** A full hour, such as "17:00". The customer has to type only the hour. */
export const roundedTimeInputFormatter: UiInputFormatter = {
  ...numeric('roundedTime', roundedTime, withoutBlanks),
  onFocusChange: (text) => text && `${text.split(':')[0]?.padStart(2, '0')}:00`,
};

/** The payee of a transfer: a phone number or, depending on `type`, an account number or a wallet identifier. */
export const phoneCombinedInputFormatter = (type: CombineType): UiInputFormatter => ({
  key: 'walletPhoneAndAccount',
  mask: payee(type),
  keyboardType: type === 'account' ? 'numeric' : 'text',
  strToValue: (text) => (text.startsWith('+7') ? `+${onlyDigits(text)}` : withoutBlanks(text)),
});
