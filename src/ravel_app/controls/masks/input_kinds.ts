// The kinds of text input: for each its mask, its keyboard, and how its text becomes the form's value.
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

/** The kinds by their keys, with what each makes of its text. Applications can add their own. */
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

/** An input kind; a text input finds its own by `key`. */
export interface UiInputFormatter {
  key: InputKind;
  mask?: Mask;
  /** The on-screen keyboard, as `inputmode` names it. */
  keyboardType?: 'numeric' | 'decimal' | 'text' | 'email';
  /** Many lines instead of one. */
  nullMaxLines?: boolean;
  /** Characters are shown hidden. */
  obscureText?: boolean;
  /** The form's value of a shown text; `undefined` when the text holds none. */
  strToValue: (text: string) => unknown;
  /** Tidies the text of a field without focus. The form's value stays the same. */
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

/** Keyboards put a blank behind a suggested address, and messengers invisible signs around a copied one. */
const visible = (text: string) => text.replace(/\p{Cf}/gu, '').trim();

const numeric = (key: InputKind, mask: Mask, strToValue: (text: string) => unknown): UiInputFormatter => ({
  key,
  mask,
  keyboardType: 'numeric',
  strToValue,
});

export const defaultInputFormatter: UiInputFormatter = { key: 'default', strToValue: unchanged };

/** The kinds that every text input knows. */
export const builtInKinds: readonly UiInputFormatter[] = [
  defaultInputFormatter,
  numeric('phone', phone, onlyDigits),
  numeric('phonePlus', phone, unchanged),
  { key: 'password', obscureText: true, strToValue: unchanged },
  { key: 'email', keyboardType: 'email', strToValue: visible, onFocusChange: visible },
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

/** A time of whole hours. Only the hour has to be typed. */
export const roundedTimeInputFormatter: UiInputFormatter = {
  ...numeric('roundedTime', roundedTime, withoutBlanks),
  onFocusChange: (text) => text && `${text.split(':')[0]?.padStart(2, '0')}:00`,
};

/** The payee of a transfer: a phone number, or what `type` says. */
export const phoneCombinedInputFormatter = (type: CombineType): UiInputFormatter => ({
  key: 'walletPhoneAndAccount',
  mask: payee(type),
  keyboardType: type === 'account' ? 'numeric' : 'text',
  strToValue: (text) => (text.startsWith('+7') ? `+${onlyDigits(text)}` : withoutBlanks(text)),
});
