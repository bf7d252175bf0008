// Whom and what the rows of several payments depend on.
import { getOpen } from '~/morvel_core/product/product';
import { ProductService } from '~/morvel_core/product/product_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { HistoryOperation } from '~/wallet/core/history/wallet_history';
import { WalletState } from '~/wallet/core/wallet/wallet_state';

/** The wallet is a company's or a sole trader's. */
export const isUl = () => Injector.get(WalletState).identity.isUl;
export const isPerson = () => !isUl();

/** The wallet's, which not every document has. */
export const ownAccount = () => Injector.get(WalletState).getLastWalletState()?.account;

/** The other side of the operation is at the bank of the customer's first account. */
export function isOwnBank({ counterpartyBankBic }: HistoryOperation): boolean {
  const [first] = getOpen(Injector.get(ProductService).getAccounts());
  return first?.bankBic === counterpartyBankBic;
}
