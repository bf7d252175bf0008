// The history of a wallet, and archives of longer periods. Both contain the payments that were carried out.
import * as v from 'valibot';
import { dateTimeSecondsToTimeZone, localDateFormat } from '~/ravel_app/date_utils/date_format';
import { budgetOperation } from './budget';
import { acceptDocument, signedDocument } from './documents';
import { reject } from './http';
import { notify } from './notifications';
import { typeOf } from './petitions';
import { merchantOperation } from './qr_codes';
import { type Routes, withBody } from './route';
import type { BankState, Petition, Wallet } from './state';
import { registryOperation } from './transfer_registries';
import { walletOf } from './wallets';

export const operations = (bank: BankState): Routes => ({
  'POST /cbr_pm/getWalletHistory': withBody(v.strictObject(signedDocument), async (sent, { customer }) => {
    const { startDate, endDate } = await acceptDocument(bank, customer, 'history', sent);
    const wallet = walletOf(bank, customer);
    return {
      id: customer.walletId,
      amount: wallet.kopecks / 100,
      totalAmount: wallet.kopecks / 100,
      currency: 'RUB',
      status: wallet.status,
      operation: operationsOf(bank, wallet, startDate, endDate),
    };
  }),

  // In the body, `endDate` is the last day of the period. In the signed document, `endDate` is the day after. The
  // archive is ready immediately, and a notification links to it.
  'POST /operations-archive/send': withBody(
    v.strictObject({ ...signedDocument, startDate: v.string(), endDate: v.string() }),
    async ({ startDate, endDate, ...sent }, { customer }) => {
      const period = await acceptDocument(bank, customer, 'history', sent);
      if (period.startDate !== startDate || period.endDate !== dayAfter(endDate))
        reject('invalid', 'Период отличается от подписанного', { field: 'endDate' });
      const id = ++bank.lastId;
      bank.archives.push({ id, wallet: walletOf(bank, customer), startDate, endDate });
      const link = `<a href="/cbr_pm/archive_operations/${id}">Открыть</a>`;
      notify(bank, customer, 'История операций готова', `За период с ${startDate} по ${endDate}. ${link}`);
      return { success: true };
    },
  ),
  'POST /operations-archive/list': withBody(
    v.strictObject({ archiveId: v.number() }),
    ({ archiveId }, { customer }) => {
      const archive = bank.archives.find(({ id, wallet }) => id === archiveId && wallet.customer === customer);
      if (!archive) return reject('not_found', 'Архив не найден', { status: 404 });
      const { wallet, startDate, endDate } = archive;
      const sumFrom = (day: string) =>
        operationsOf(bank, wallet, day, '9999').reduce((sum, { amount }) => sum + Math.round(amount * 100), 0);
      return {
        list: operationsOf(bank, wallet, startDate, dayAfter(endDate)),
        startDate,
        endDate,
        openingBalance: (wallet.kopecks - sumFrom(startDate)) / 100,
        outgoingBalance: (wallet.kopecks - sumFrom(dayAfter(endDate))) / 100,
      };
    },
  ),
});

function dayAfter(day: string): string {
  const date = localDateFormat.parse(day) ?? reject('invalid', 'Неверная дата');
  date.setDate(date.getDate() + 1);
  return localDateFormat.format(date);
}

/** The wallet's operations from `startDate` until the day before `endDate`, oldest first. */
function operationsOf(bank: BankState, wallet: Wallet, startDate: string, endDate: string) {
  const inOrder = bank.petitions.toSorted((a, b) => Number(a.signedAt) - Number(b.signedAt));
  return inOrder.flatMap((petition) => {
    const { signedAt, type, fields } = petition;
    const { operationType } = typeOf(bank, type);
    const { walletId } = wallet.customer;
    const isIncoming = fields.get('payeeWalletId') === walletId;
    if (!signedAt || !operationType || !(isIncoming || fields.get('walletId') === walletId)) return [];
    const day = localDateFormat.format(signedAt);
    if (day < startDate || day >= endDate) return [];
    return [
      {
        amount: Number(fields.get('amount')) * (isIncoming ? 1 : -1),
        dateTime: dateTimeSecondsToTimeZone.format(signedAt),
        currency: 'RUB',
        operationType,
        operationId: fields.get('operationId'),
        purpose: fields.get('purpose'),
        ...counterparty(bank, petition, isIncoming),
      },
    ];
  });
}

function counterparty(bank: BankState, { type, customer, fields }: Petition, isIncoming: boolean) {
  const bankDetails = { counterpartyBankName: 'Банк', counterpartyBankBic: '044525000', intermediaryName: 'Банк' };
  const ownAccount = type === 'wallet_replenishment' ? 'accountNumber' : type === 'wallet_sell' && 'payeeAccount';
  if (ownAccount) return { ...bankDetails, counterpartyAccount: fields.get(ownAccount) };
  if (type === 'wallet_x2g_transfer') return budgetOperation(fields);
  const other = bank.wallets.find((wallet) =>
    isIncoming ? wallet.customer === customer : wallet.customer.walletId === fields.get('payeeWalletId'),
  );
  return {
    counterpartyName: other?.customer.name,
    counterpartyId: other?.customer.walletId,
    counterpartyAccount: other?.number,
    counterpartyInn: other?.customer.requisites?.inn,
    counterpartyKpp: other?.customer.requisites?.kpp,
    counterpartyOgrn: other?.customer.requisites?.ogrn,
    ...bankDetails,
    ...(type === 'wallet_c2b_transfer' && merchantOperation(fields)),
    ...(type === 'wallet_register_transfer' && registryOperation(fields)),
  };
}
