// Reading a wallet's data, and blocking, unblocking and closing the wallet.
import * as v from 'valibot';
import { acceptDocument, issueDocument, signedDocument } from './documents';
import { reject } from './http';
import { type Routes, withBody, withoutBody } from './route';
import type { BankState, Wallet } from './state';
import { describeWallet, ownWallet, walletIdentity, walletOf } from './wallets';

/** The wallet's status before and after each change. A wallet with another status can't be changed in this way. */
const changes = {
  BLOCK: { from: 'ACTV', to: 'BLCK' },
  ACTIVE: { from: 'BLCK', to: 'ACTV' },
  CLOSE: { from: 'BLCK', to: 'CLSD' },
} as const;

export type WalletChange = keyof typeof changes;

function checkChange(wallet: Wallet, change: WalletChange): void {
  if (wallet.status !== changes[change].from) reject('L005', 'Состояние счета не позволяет этого');
  if (change === 'CLOSE' && wallet.kopecks > 0) reject('D021', 'На счете остались средства');
}

const day = v.pipe(v.string(), v.isoDate());

export const walletServices = (bank: BankState): Routes => ({
  // Issues a document that the module signs to read the wallet: the history if the request has a period, otherwise the
  // balance.
  'POST /cbr_pm/getXmlWalletInfo': withBody(
    v.union([
      v.strictObject(walletIdentity),
      v.strictObject({
        ...walletIdentity,
        startDate: day,
        endDate: day,
        closedWalletIds: v.nullable(v.array(v.string())),
      }),
    ]),
    (sent, { customer }) => {
      if (ownWallet(bank, customer, sent).status === 'CLSD') reject('WALLET_CLOSED', 'Счет цифрового рубля закрыт');
      if (!('startDate' in sent)) return issueDocument(bank, customer, 'walletInfo', null);
      const { startDate, endDate, closedWalletIds } = sent;
      const own = bank.closedWallets.filter((closed) => closed.customer === customer);
      if (closedWalletIds?.some((id) => !own.some(({ walletId }) => walletId === id)))
        reject('L018', 'Счет цифрового рубля не принадлежит клиенту');
      return issueDocument(bank, customer, 'history', { startDate, endDate }, { details: { startDate, endDate } });
    },
  ),
  'POST /cbr_pm/getWalletInfo': withBody(v.strictObject(signedDocument), async (sent, { customer }) => {
    await acceptDocument(bank, customer, 'walletInfo', sent);
    return describeWallet(walletOf(bank, customer));
  }),
  'POST /cbr_pm/getDbWalletState': withoutBody(({ customer }) => ({ status: walletOf(bank, customer).status })),
  'POST /cbr_pm/getBankWalletState': withoutBody(({ customer }) => ({ status: walletOf(bank, customer).status })),

  'POST /cbr_pm/getXmlWalletManagmentPossibility': withBody(
    v.strictObject({ ...walletIdentity, newWalletStatus: v.picklist(['BLOCK', 'ACTIVE', 'CLOSE']) }),
    ({ newWalletStatus, ...identity }, { customer }) => {
      checkChange(ownWallet(bank, customer, identity), newWalletStatus);
      return issueDocument(bank, customer, 'management', newWalletStatus, { details: { newWalletStatus } });
    },
  ),
  'POST /cbr_pm/walletManagmentToModelTranslation': withBody(
    v.strictObject(signedDocument),
    async (sent, { customer }) => {
      const change = await acceptDocument(bank, customer, 'management', sent);
      checkChange(walletOf(bank, customer), change);
      return issueDocument(bank, customer, 'managementModel', change, { details: { change }, withRecord: true });
    },
  ),
  // Also unblocks and closes the wallet, in spite of its name.
  'POST /cbr_pm/blockWallet': withBody(v.strictObject(signedDocument), async (sent, { customer }) => {
    const change = await acceptDocument(bank, customer, 'managementModel', sent);
    const wallet = walletOf(bank, customer);
    checkChange(wallet, change);
    wallet.status = changes[change].to;
    return { success: true };
  }),
  // The wallet stays open on the platform, but this bank accepts no more signatures for it.
  'POST /cbr_pm/terminateAccess': withBody(
    v.strictObject({ participantId: v.string() }),
    ({ participantId }, { customer }) => {
      if (participantId !== customer.participantId) reject('L018', 'Участник платформы не найден');
      walletOf(bank, customer).certificate = null;
      return { success: true };
    },
  ),

  'POST /restrictions/all': withBody(v.strictObject({}), (_, { customer }) => ({
    restrictions: walletOf(bank, customer).restrictions,
  })),

  'POST /client_auth/available_auth': withBody(v.strictObject({}), () => ['C2BS', 'B2CR', 'C2BL', 'BAHR', 'C2BT']),
  'POST /client_auth/possibility_list': withBody(
    v.strictObject({ fingerprint: v.string(), participantId: v.string() }),
    (sent, { customer }) => {
      ownWallet(bank, customer, sent);
      return issueDocument(bank, customer, 'consents', null);
    },
  ),
  'POST /client_auth/list': withBody(v.strictObject(signedDocument), async (sent, { customer }) => {
    await acceptDocument(bank, customer, 'consents', sent);
    return walletOf(bank, customer).consents;
  }),
});
