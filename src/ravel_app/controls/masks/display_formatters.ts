// Formats stored phone and account numbers for display.
import { serviceKey } from '~/ravel_app/injector/provider';

type Formatter = (account: string | undefined) => string;
/**
 * Services that format account numbers and phone numbers on pages, and the account number on the wallet's card. An
 * application can provide its own formats.
 */
export const ShownAccount = serviceKey<Formatter>('accountNumber');
export const ShownPhone = serviceKey<(phone?: string, options?: { maskPhone?: boolean }) => string>('phoneNumber');
export const MaskedAccount = serviceKey<Formatter>('maskedAccount');

/** Splits a number with 20 digits into groups of 5, 3, 1 and 11 digits. */
export const accountFormatter = (account: string | undefined): string =>
  (account ?? '').replace(/(\d{5})(\d{3})(\d)(\d{11})/g, '$1 $2 $3 $4');

/** Splits a number with 20 digits into groups of 5, 3, 1, 4 and 7 digits. */
export const accountFormatterSecond = (account: string | undefined): string =>
  (account ?? '').replace(/(\d{5})(\d{3})(\d)(\d{4})(\d{7})/g, '$1 $2 $3 $4 $5');

/**
 * Formats a phone number as "+7 (912) 345 67 89", or masked as "+7 (912) *** ** 89". Ten digits without a country code
 * are returned unchanged.
 */
export function phoneFormatter(phone: string | undefined, masked: boolean): string {
  const text = phone ?? '';
  const code = text.length - (text.startsWith('+') ? 11 : 10);
  const number = new RegExp(`(\\d{${code === 2 || code === 3 ? code : 1}})(\\d{3})(\\d{3})(\\d{2})(\\d{2})`, 'g');
  return text.replace(number, masked ? '$1 ($2) *** ** $5' : '$1 ($2) $3 $4 $5');
}
