// How a customer comes to a wallet: the login at the state services, the registration on the platform, the agreement.
import * as v from 'valibot';
import { refuse } from './http';
import { type Routes, withBody } from './route';
import type { Session } from './sessions';
import type { BankState, Customer } from './state';
import { newWallet } from './wallets';

/** What the portal sends the customer back with. */
const portalReply = { code: 'portal-code', state: 'portal-state' };
const tokenOf = ({ id }: Session) => `esia-${id}`;

export const openings = (bank: BankState): Routes => ({
  'GET /esia/result': ({ query, session }) => {
    if (query.get('code') !== portalReply.code || query.get('state') !== portalReply.state)
      refuse('ESIA_INVALID', 'Вход на Госуслугах не подтвержден');
    const location = new URL(query.get('redirect_url') ?? refuse('invalid', 'Нет адреса возврата'));
    location.searchParams.set('esiaAuthToken', tokenOf(session));
    return { location: location.href };
  },
  'POST /esia/init': withBody(v.strictObject({ token: v.string() }), ({ token }, { session }) => {
    if (token !== tokenOf(session)) refuse('ESIA_INVALID', 'Вход на Госуслугах не подтвержден');
    session.isIdentified = true;
    return {};
  }),

  'POST /issue/register': withBody(v.strictObject({ fingerprint: v.string() }), (_, { customer, session }) => {
    const { name, requisites, participantId, walletId, isServedByHand } = customer;
    if (!requisites && !session.isIdentified) refuse('ESIA_INVALID', 'Войдите через Госуслуги');
    const [lastName, firstName, middleName] = requisites ? [] : name.split(' ');
    return {
      messageHeader: { to: 'Банк' },
      participantStatus: 'ACTV',
      participantId,
      walletId,
      walletStatus: bank.wallets.find((wallet) => wallet.customer === customer)?.status ?? 'PRCS',
      snils: requisites ? null : '123-456-789 01',
      lastName,
      firstName,
      middleName,
      productState: isServedByHand ? 'PENDING' : null,
    };
  }),
});

/** With the first agreement the customer gets a wallet; the later ones are about the access from another phone. */
export function openWallet(bank: BankState, customer: Customer): void {
  if (bank.wallets.some((wallet) => wallet.customer === customer)) return;
  const wallet = newWallet(`4090181000000000${customer.id}`, customer);
  bank.wallets.push(wallet);
  bank.accounts.set(wallet.number, wallet);
}
