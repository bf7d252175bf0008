// Decides which theme the image of a product has.
import type { Account } from '~/morvel_core/product/bank_products';
import type { Product } from '~/morvel_core/product/product';
import { isOn } from '~/ravel_app/config/config';

/**
 * Returns the key of the product's `ProductImageTheme`. For most accounts, the `accountType` follows after a dot, as in
 * "account_image.current".
 */
export function imageKey(product?: Product): string {
  switch (product?.category) {
    case 'CbrPm':
      return 'cbrpm';
    case 'card':
      return product.isEck ? 'eck' : (product.imgClass ?? 'debit');
    case 'deposit':
      return 'deposit';
    case 'loan': {
      const type = product.attributes.get('loan-type');
      return type ? `loan_${type}`.toLowerCase() : 'loan';
    }
    case 'account':
      if (product.accountType === 'deposit' && isOn('ovant.change.icon.deposit.account'))
        return 'deposit_account_image';
      return [accountKey(product), product.accountType].filter(Boolean).join('.');
    default:
      return product?.id === '' || product?.id === 'ALL' ? 'default_image' : 'account_image';
  }
}

/**
 * Whether the account's image has the theme "keepra_account_image", and therefore shows the currency. The default
 * account has another theme, even if the bank marks it as `keepraAccount`.
 */
export const isKeepra = (account: Account) => imageKey(account).startsWith('keepra_account_image');

const keyOfType = new Map([
  ['bonus', 'bonus_product'],
  ['broker', 'broker'],
  ['metal', 'metal'],
]);

function accountKey(account: Account): string {
  const byType = keyOfType.get(account.type ?? '');
  if (byType) return byType;
  if (account.defaultAccount) return 'default_account_image';
  return account.attributes.get('keepraAccount') === '1' ? 'keepra_account_image' : 'account_image';
}
