// The amount that a product's row shows.
import { type Product, spendable } from '~/morvel_core/product/product';
import { isOn } from '~/ravel_app/config/config';

/** What the customer can spend, if that is known. For deposits the settings can name the whole balance, or count the least one too. */
export function shownAmount(product: Product): number | undefined {
  const { availableBalance, balance } = product;
  if (product.category !== 'deposit') return spendable(product);
  const showsBalance = !product.allowOutPayments || isOn('ovant.deposits.product.select.use.balance');
  if (showsBalance && isOn('ovant.product.select.use.balance.on.null.available_balance')) return balance;
  const countsLeast = product.allowOutPayments && isOn('ovant.deposits.product.select.use.min.balance');
  return countsLeast ? availableBalance + (product.minBalance ?? 0) : availableBalance;
}
