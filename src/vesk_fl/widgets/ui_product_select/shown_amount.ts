// The amount that the row of a product shows.
import { type Product, spendable } from '~/morvel_core/product/product';
import { isOn } from '~/ravel_app/config/config';

/**
 * Returns the amount that the customer can spend, if it is known. For deposits, settings can replace this amount with
 * the whole balance, or add the minimum balance that must stay on the deposit.
 */
export function shownAmount(product: Product): number | undefined {
  const { availableBalance, balance } = product;
  if (product.category !== 'deposit') return spendable(product);
  const showsBalance = !product.allowOutPayments || isOn('ovant.deposits.product.select.use.balance');
  if (showsBalance && isOn('ovant.product.select.use.balance.on.null.available_balance')) return balance;
  const addsMinimum = product.allowOutPayments && isOn('ovant.deposits.product.select.use.min.balance');
  return addsMinimum ? availableBalance + (product.minBalance ?? 0) : availableBalance;
}
