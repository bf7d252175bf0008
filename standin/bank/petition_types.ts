// The documents that the bank stand-in takes, as data: what they must hold and what a signature brings about. A further
// kind of payment is one more entry.
import * as v from 'valibot';
import { check, refuse } from './http';
import { type Account, type BankState, type Customer, transfer } from './state';

export interface PetitionType {
  name: string;
  /** Signed with a tap, without a code. */
  withoutCode?: boolean;
  /**
   * Refuses a document that can't be carried out as things stand; returns what carries it out. Asked at every save, before
   * a code is sent and once more at the signature. It may put fields in that the bank knows better.
   */
  prepare(document: { customer: Customer; fields: Map<string, unknown> }, bank: BankState): () => void;
}

const optionalText = v.nullish(v.string());
const common = {
  amount: v.nullish(v.number(), 0),
  feeAmount: v.nullish(v.number()),
  participantId: v.string(),
  fingerprint: v.string(),
};

export const petitionTypes: Record<string, PetitionType> = {
  wallet_replenishment: {
    name: 'Пополнение счета цифрового рубля',
    prepare({ customer, fields }, bank) {
      const sent = read(
        { ...common, accountNumber: v.string(), payeeWalletId: v.string(), purpose: optionalText },
        fields,
      );
      const account = bank.accounts.get(sent.accountNumber);
      if (account?.customer !== customer || account.isWallet)
        refuse('account_nullable', 'Выберите счет списания', { field: 'accountNumber' });
      return transfer(account, ownWallet(bank, customer, sent.payeeWalletId, sent.participantId), sent.amount);
    },
  },

  wallet_b2b_transfer: {
    name: 'Перевод юридическому лицу',
    prepare({ customer, fields }, bank) {
      const sent = read(
        {
          ...common,
          walletId: v.string(),
          purpose: v.pipe(v.string(), v.nonEmpty()),
          payerAccountNumber: v.string(),
          payeeAccountNumber: optionalText,
          payeeName: optionalText,
          ogrn: optionalText,
          inn: optionalText,
          kpp: optionalText,
        },
        fields,
      );
      const payer = ownWallet(bank, customer, sent.walletId, sent.participantId);
      const payee = sent.payeeAccountNumber
        ? bank.accounts.get(sent.payeeAccountNumber)
        : wallet(bank, ({ requisites: known }) =>
            Boolean(known && known.ogrn === sent.ogrn && known.inn === sent.inn && known.kpp === (sent.kpp ?? '')),
          );
      if (!payee?.isWallet) refuse('L006', 'По указанному реквизиту невозможно определить Получателя цифрового рубля');
      if (payee === payer)
        refuse('D009', 'Счет получателя не может совпадать со счетом плательщика', { field: 'payee' });
      fields.set('payeeName', payee.customer.name).set('payeeWalletId', payee.customer.walletId);
      return transfer(payer, payee, sent.amount);
    },
  },
};

const read = <T extends v.ObjectEntries>(entries: T, fields: Map<string, unknown>) =>
  check(v.object(entries), Object.fromEntries(fields));

const wallet = (bank: BankState, isOwner: (customer: Customer) => boolean): Account | undefined =>
  [...bank.accounts.values()].find(({ isWallet, customer }) => isWallet && isOwner(customer));

function ownWallet(bank: BankState, customer: Customer, walletId: string, participantId: string): Account {
  const own = wallet(bank, (owner) => owner === customer);
  if (!own || customer.walletId !== walletId || customer.participantId !== participantId)
    refuse('L018', 'Счет цифрового рубля не принадлежит клиенту');
  return own;
}
