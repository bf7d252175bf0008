// A customer's product: an account, card, deposit or loan of the bank, or the digital-ruble wallet.
import { words } from '~/morvel_core/utils/json_record';
import type { Account, Card, Deposit, Loan } from './bank_products';
import type { CbrPm } from './cbr_pm';

export const productStates = words(
  'notOpen open close pending ready converter blocked hidden notActive lost stolen deactivated partiallyBlocked',
  'suspended damaged lost_pin restricted vip openDomestic compromised referral declared expired unknown blockedCust',
  'blockedPin NEW assignedPersonalization current extendedNotPersonalized reissuedNonPersonalized canceled deleted',
  'extendedSendToPersonalize republishedSentToPersonalization personalized customizationError assignedToUnloading',
  'registrationError seizedbyatm fraudsuspect rejection reserve notAssigned activationReady',
);
export type ProductState = (typeof productStates)[number];

/** The properties that all products have. */
export type ProductBase = {
  id?: string | undefined;
  name?: string | undefined;
  number?: string | undefined;
  currency?: string | undefined;
  state?: ProductState | undefined;
  balance: number;
  availableBalance: number;
};

/** `category` tells the kinds of products apart. Controls compare products by reference, not by id. */
export type Product = Account | Card | Deposit | Loan | CbrPm | (ProductBase & { category?: undefined });

/** The option "nothing selected" of a product selector. */
export const NONE_PRODUCT: Product = { id: '', name: 'Не выбрано', balance: 0, availableBalance: 0 };
/** The options "all accounts" and "all products" of a product selector. */
export const ALL_ACCOUNT: Product = { id: 'ALL', name: 'Все счета', balance: 0, availableBalance: 0 };
export const ALL_PRODUCT: Product = { ...ALL_ACCOUNT, name: 'Все продукты' };

/** Returns the available balance, or undefined if the wallet's balance has never been read. */
export const spendable = (product: Product): number | undefined =>
  product.category === 'CbrPm' && !product.isBalanceKnown ? undefined : product.availableBalance;

export function getOpen<P extends Product>(products: readonly P[]): P[] {
  return products.filter((product) => product.state !== 'close');
}
