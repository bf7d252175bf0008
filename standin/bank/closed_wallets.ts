// Lists the wallets that a customer had before the present one. The request must be signed with the wallet's key.
import * as v from 'valibot';
import { acceptDocument, issueDocument, signedDocument } from './documents';
import { reject } from './http';
import { type Routes, withBody } from './route';
import type { BankState, Customer } from './state';
import { ownWallet } from './wallets';

export interface ClosedWallet {
  customer: Customer;
  walletId: string;
  walletNumber: string;
  /** Both dates have the format "yyyy-MM-dd". */
  startDate?: string;
  endDate?: string;
}

export const closedWallets = (bank: BankState): Routes => ({
  'POST /cbr_pm/pre_get_closed_account_info': withBody(
    v.strictObject({ fingerprint: v.string() }),
    ({ fingerprint }, { customer }) => {
      ownWallet(bank, customer, { fingerprint, participantId: customer.participantId });
      const operationId = crypto.randomUUID();
      return { xml: issueDocument(bank, customer, 'closedWallets', operationId), operationId };
    },
  ),
  'POST /cbr_pm/get_closed_account_info': withBody(
    v.strictObject({ ...signedDocument, operationId: v.string() }),
    async ({ operationId, ...sent }, { customer }) => {
      if ((await acceptDocument(bank, customer, 'closedWallets', sent)) !== operationId)
        reject('L030', 'Документ относится к другому запросу');
      const own = bank.closedWallets.filter((closed) => closed.customer === customer);
      return { reports: own.map(({ customer: _, ...report }) => report) };
    },
  ),
});
