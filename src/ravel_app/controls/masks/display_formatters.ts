// Stored phone and account numbers as read-only texts.
import { serviceKey } from '~/ravel_app/injector/provider';

type Formatter = (account: string | undefined) => string;
/** How pages write account numbers, phone numbers, and the account on the wallet's card: an application can choose. */
export const ShownAccount = serviceKey<Formatter>('accountNumber');
export const ShownPhone = serviceKey<(phone?: string, options?: { maskPhone?: boolean }) => string>('phoneNumber');
export const MaskedAccount = serviceKey<Formatter>('maskedAccount');

/** Groups of 5, 3, 1 and 11 digits. */
export const accountFormatter = (account: string | undefined): string =>
  (account ?? '').replace(/(\d{5})(\d{3})(\d)(\d{11})/g, '$1 $2 $3 $4');

/** Groups of 5, 3, 1, 4 and 7 digits. */
export const accountFormatterSecond = (account: string | undefined): string =>
  (account ?? '').replace(/(\d{5})(\d{3})(\d)(\d{4})(\d{7})/g, '$1 $2 $3 $4 $5');

/** "+7 (912) 345 67 89", masked "+7 (912) *** ** 89". Ten digits without a country code stay as they are. */
export function phoneFormatter(phone: string | undefined, masked: boolean): string {
  const text = phone ?? '';
  const code = text.length - (text.startsWith('+') ? 11 : 10);
  const number = new RegExp(`(\\d{${code === 2 || code === 3 ? code : 1}})(\\d{3})(\\d{3})(\\d{2})(\\d{2})`, 'g');
  return text.replace(number, masked ? '$1 ($2) *** ** $5' : '$1 ($2) $3 $4 $5');
}
