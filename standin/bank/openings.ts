// Opening a wallet: the login at the state services portal, the registration on the platform, and the agreement.
import * as v from 'valibot';
import { localDateFormat } from '~/ravel_app/date_utils/date_format';
import { reject } from './http';
import { type Routes, withBody } from './route';
import type { Session } from './sessions';
import type { BankState, Customer } from './state';
import { agreementDate, newWallet } from './wallets';

/** Query parameters with which the portal sends the customer back to the bank. */
const portalReply = { code: 'portal-code', state: 'portal-state' };
const tokenOf = ({ id }: Session) => `esia-${id}`;

export const openings = (bank: BankState): Routes => ({
  'GET /esia/result': ({ query, session }) => {
    if (query.get('code') !== portalReply.code || query.get('state') !== portalReply.state)
      reject('ESIA_INVALID', 'Вход на Госуслугах не подтвержден');
    const location = new URL(query.get('redirect_url') ?? reject('invalid', 'Нет адреса возврата'));
    location.searchParams.set('esiaAuthToken', tokenOf(session));
    return { location: location.href };
  },
  'POST /esia/init': withBody(v.strictObject({ token: v.string() }), ({ token }, { session }) => {
    if (token !== tokenOf(session)) reject('ESIA_INVALID', 'Вход на Госуслугах не подтвержден');
    session.isIdentified = true;
    return {};
  }),

  'POST /issue/register': withBody(v.strictObject({ fingerprint: v.string() }), (_, { customer, session }) => {
    const { name, requisites, participantId, walletId, isServedByHand } = customer;
    const wallet = bank.wallets.find((each) => each.customer === customer);
    const isNew = !wallet || wallet.status === 'CLSD';
    if (!requisites && !session.isIdentified) reject('ESIA_INVALID', 'Войдите через Госуслуги');
    const [lastName, firstName, middleName] = requisites ? [] : name.split(' ');
    return {
      messageHeader: { to: 'Банк' },
      participantStatus: 'ACTV',
      participantId,
      walletId: wallet && isNew ? nextWalletId(bank, customer) : walletId,
      walletStatus: isNew ? 'PRCS' : wallet.status,
      snils: requisites ? null : '123-456-789 01',
      lastName,
      firstName,
      middleName,
      productState: isServedByHand ? 'PENDING' : null,
    };
  }),
});

/**
 * Called for each agreement. Opens a wallet, unless the customer has one that isn't closed. In that case the agreement
 * is only about access to the wallet from another phone.
 */
export function openWallet(bank: BankState, customer: Customer): void {
  const last = bank.wallets.find((wallet) => wallet.customer === customer);
  if (last && last.status !== 'CLSD') return;
  if (last) {
    const { walletId } = customer;
    customer.walletId = nextWalletId(bank, customer);
    const endDate = localDateFormat.format(new Date());
    bank.closedWallets.push({ customer, walletId, walletNumber: last.number, startDate: agreementDate, endDate });
    bank.wallets.splice(bank.wallets.indexOf(last), 1);
  }
  const wallet = newWallet(`409018100000000${countClosed(bank, customer)}${customer.id}`, customer);
  bank.wallets.push(wallet);
  bank.accounts.set(wallet.number, wallet);
}

const countClosed = (bank: BankState, customer: Customer) =>
  bank.closedWallets.filter((closed) => closed.customer === customer).length;

const nextWalletId = (bank: BankState, customer: Customer) =>
  `40701000000000${countClosed(bank, customer) + 1}${customer.id}`;
