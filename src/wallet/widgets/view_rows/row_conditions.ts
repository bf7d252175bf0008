// Conditions and values that the rows of several kinds of payment share.
import { getOpen } from '~/morvel_core/product/product';
import { ProductService } from '~/morvel_core/product/product_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { HistoryOperation } from '~/wallet/core/history/wallet_history';
import { WalletState } from '~/wallet/core/wallet/wallet_state';

/** Whether the wallet belongs to a company or a sole trader. */
export const isUl = () => Injector.get(WalletState).identity.isUl;
export const isPerson = () => !isUl();

/** The number of the wallet's account, for documents that don't contain this number themselves. */
export const walletAccountNumber = () => Injector.get(WalletState).getLastWalletState()?.account;

/** Whether the other party of the operation has the same bank as the customer's first account that isn't closed. */
export function isAtSameBank({ counterpartyBankBic }: HistoryOperation): boolean {
  const [first] = getOpen(Injector.get(ProductService).getAccounts());
  return first?.bankBic === counterpartyBankBic;
}
