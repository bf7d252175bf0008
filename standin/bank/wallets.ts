// A customer's wallet on the digital-ruble platform: who owns the wallet, whether it can make payments at present, and
// its format in the bank's replies.
import * as v from 'valibot';
import { dateTimeToShortText } from '~/ravel_app/date_utils/date_format';
import { reject } from './http';
import type { BankState, Customer, Wallet } from './state';

/** The fields by which a request names the customer's wallet. */
export const walletIdentity = { fingerprint: v.string(), walletId: v.string(), participantId: v.string() };

export const newWallet = (number: string, customer: Customer, kopecks = 0): Wallet => ({
  number,
  customer,
  kopecks,
  status: 'ACTV',
  certificate: null,
  restrictions: [],
  consents: [],
});

export const walletOf = (bank: BankState, customer: Customer): Wallet =>
  bank.wallets.find((wallet) => wallet.customer === customer) ?? reject('L018', 'У клиента нет счета цифрового рубля');

/** Returns the customer's wallet. Rejects a request that names another wallet or another key. */
export function ownWallet(
  bank: BankState,
  customer: Customer,
  named: { fingerprint: string; participantId: string; walletId?: string },
): Wallet {
  const own = walletOf(bank, customer);
  const { walletId = customer.walletId, participantId, fingerprint } = named;
  const isOwn = walletId === customer.walletId && participantId === customer.participantId;
  // Without a certificate the bank doesn't know the wallet's key, so it accepts any fingerprint.
  if (!isOwn || (own.certificate && own.certificate.fingerprint !== fingerprint))
    reject('L018', 'Счет цифрового рубля не принадлежит клиенту');
  return own;
}

/** Rejects a wallet that can't make payments at present. */
export function checkActive({ status, restrictions }: Wallet): void {
  if (status === 'CLSD') reject('D011', 'Счет цифрового рубля закрыт', { field: 'payerWalletNumber' });
  if (status !== 'ACTV') reject('D010', 'Счет цифрового рубля заблокирован');
  if (restrictions.length) reject('D063', 'На счет наложены ограничения', { field: 'payerWalletNumber' });
}

const states = { ACTV: 'open', BLCK: 'blocked', SUSP: 'blocked', CLSD: 'close' };

/** Date of all customers' agreements. */
export const agreementDate = '2026-01-15';

/** Returns the wallet in the format of the bank's reply. The module also stores it in this format. */
export function describeWallet({ customer, number, kopecks, status, certificate, restrictions }: Wallet) {
  const balance = kopecks / 100;
  const blockedBalance = restrictions.reduce((sum, { amount = 0 }) => sum + amount, 0);
  return {
    id: customer.walletId,
    number: customer.walletId,
    account: number,
    currency: 'RUB',
    balance,
    availableBalance: Math.max(0, kopecks - Math.round(blockedBalance * 100)) / 100,
    blockedBalance,
    hasBlockage: restrictions.length > 0,
    state: states[status],
    certificate: certificate !== null,
    actualDateTime: dateTimeToShortText.format(new Date()),
    agreementDate,
  };
}
