// The documents that the bank stand-in takes, as data: what they must hold and what a signature brings about. A further
// kind of payment is one more entry.
import * as v from 'valibot';
import { check, refuse } from './http';
import { type BankState, type Customer, transfer, type Wallet } from './state';
import { checkActive, ownWallet, walletIdentity } from './wallets';

export interface PetitionType {
  name: string;
  /** Signed with a tap, without a code. */
  withoutCode?: boolean;
  /** The digital-ruble platform has to let it pass first, mostly with the digest of its record signed as well. */
  platform?: 'withDigest' | 'withoutDigest';
  /** The name under which the wallet's history has it. */
  operationType?: string;
  /**
   * Refuses a document that can't be carried out as things stand; returns what carries it out. Asked at every save, before
   * a code is sent and once more at the signature. It may put fields in that the bank knows better.
   */
  prepare(document: { customer: Customer; fields: Map<string, unknown> }, bank: BankState): () => void;
}

const optionalText = v.nullish(v.string());
const payment = {
  amount: v.nullish(v.number(), 0),
  feeAmount: v.nullish(v.number()),
  purpose: optionalText,
  participantId: walletIdentity.participantId,
  fingerprint: walletIdentity.fingerprint,
};
const transferBetweenWallets = {
  ...payment,
  walletId: walletIdentity.walletId,
  payerAccountNumber: v.string(),
  payeeAccountNumber: optionalText,
  payeeName: optionalText,
};

export const petitionTypes: Record<string, PetitionType> = {
  wallet_agreement: { name: 'Договор счета цифрового рубля', prepare: () => () => {} },

  wallet_replenishment: {
    name: 'Пополнение счета цифрового рубля',
    platform: 'withoutDigest',
    operationType: 'BUY',
    prepare({ customer, fields }, bank) {
      const sent = read({ ...payment, accountNumber: v.string(), payeeWalletId: v.string() }, fields);
      const wallet = ownWallet(bank, customer, { ...sent, walletId: sent.payeeWalletId });
      checkActive(wallet);
      const account = bank.accounts.get(sent.accountNumber);
      if (account?.customer !== customer || account === wallet)
        refuse('account_nullable', 'Выберите счет списания', { field: 'accountNumber' });
      return transfer(account, wallet, sent.amount);
    },
  },

  wallet_by_phone_transfer: {
    name: 'Перевод по номеру телефона',
    platform: 'withDigest',
    operationType: 'C2C',
    prepare({ customer, fields }, bank) {
      const sent = read(
        { ...transferBetweenWallets, payeePhone: optionalText, clientFraudAcknowledge: v.nullish(v.boolean()) },
        fields,
      );
      const payee = bank.wallets.find(
        ({ number, customer: { phone, requisites } }) =>
          !requisites && (sent.payeePhone ? phone === sent.payeePhone : number === sent.payeeAccountNumber),
      );
      return pay(bank, customer, fields, sent, payee, 'L011');
    },
  },

  wallet_b2b_transfer: {
    name: 'Перевод юридическому лицу',
    platform: 'withDigest',
    operationType: 'B2B',
    prepare({ customer, fields }, bank) {
      const sent = read(
        {
          ...transferBetweenWallets,
          purpose: v.pipe(v.string(), v.nonEmpty()),
          ogrn: optionalText,
          inn: optionalText,
          kpp: optionalText,
        },
        fields,
      );
      const payee = bank.wallets.find(({ number, customer: { requisites: known } }) =>
        sent.payeeAccountNumber
          ? known && number === sent.payeeAccountNumber
          : known && known.ogrn === sent.ogrn && known.inn === sent.inn && known.kpp === (sent.kpp ?? ''),
      );
      return pay(bank, customer, fields, sent, payee, 'L006');
    },
  },
};

const read = <T extends v.ObjectEntries>(entries: T, fields: Map<string, unknown>) =>
  check(v.object(entries), Object.fromEntries(fields));

function pay(
  bank: BankState,
  customer: Customer,
  fields: Map<string, unknown>,
  sent: v.InferOutput<v.ObjectSchema<typeof transferBetweenWallets, undefined>>,
  payee: Wallet | undefined,
  unknownPayee: string,
): () => void {
  const payer = ownWallet(bank, customer, sent);
  if (sent.payerAccountNumber !== payer.number) refuse('L018', 'Счет цифрового рубля не принадлежит клиенту');
  checkActive(payer);
  if (!payee) refuse(unknownPayee, 'По указанному реквизиту невозможно определить Получателя цифрового рубля');
  if (payee === payer) refuse('D009', 'Счет получателя не может совпадать со счетом плательщика', { field: 'payee' });
  if (payee.status !== 'ACTV') refuse('D033', 'Невозможно совершить перевод на указанный счет цифрового рубля');
  const move = transfer(payer, payee, sent.amount);
  // A name that was sent stays.
  fields.set('payeeName', sent.payeeName || payee.customer.name).set('payeeWalletId', payee.customer.walletId);
  return move;
}
