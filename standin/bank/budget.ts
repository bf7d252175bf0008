// Payments to the state budget at the bank stand-in, and the lists of tax codes for their forms.
import * as v from 'valibot';
import { check, reject } from './http';
import type { PetitionType } from './petition_types';
import { type Routes, withBody } from './route';
import { treasuryId } from './seed';
import { transfer } from './state';
import { checkActive, ownWallet, walletIdentity } from './wallets';

const optionalText = v.nullish(v.string());
const match = (pattern: RegExp) => v.pipe(v.string(), v.regex(pattern, 'Неверный формат'));

const budgetPayment = v.object({
  amount: v.number(),
  purpose: match(/\S/),
  participantId: walletIdentity.participantId,
  fingerprint: walletIdentity.fingerprint,
  payerWalletId: walletIdentity.walletId,
  payerWalletNumber: v.string(),
  payerName: optionalText,
  payerInn: optionalText,
  payerKpp: optionalText,
  factPayerName: optionalText,
  factPayerInn: optionalText,
  factPayerKpp: optionalText,
  factPayerIdentifier: optionalText,
  payeeName: match(/\S/),
  payeeAccountNumber: match(/^\d{20}$/),
  payeeInn: match(/^\d{10}(\d\d)?$/),
  payeeKpp: match(/^\d{9}$/),
  factPayeeName: match(/\S/),
  payeeBankBic: match(/^\d{9}$/),
  payeeBankAccountNumber: match(/^\d{20}$/),
  uin: match(/^(0|\d{20,25})$/),
  kpr: optionalText,
  upno: optionalText,
  tax101: match(/^\d\d$/),
  tax104: match(/^(0|\d{20})$/),
  tax105: match(/^(0|\d{8}|\d{11})$/),
  tax106: match(/^(0|00|[А-Я]{2})$/),
  tax107: match(/\S/),
  tax108: match(/\S/),
  tax109: match(/\S/),
});

/** A payment to the state budget. The treasury's wallet gets the money, whatever budget account the payment names. */
export const budgetPetition: PetitionType = {
  name: 'Перевод в бюджет',
  platform: 'withDigest',
  operationType: 'CTOG',
  prepare({ customer, fields }, bank) {
    const sent = check(budgetPayment, Object.fromEntries(fields));
    const { payerWalletId: walletId, payeeAccountNumber } = sent;
    const payer = ownWallet(bank, customer, { ...sent, walletId });
    if (sent.payerWalletNumber !== payer.number) reject('L018', 'Счет цифрового рубля не принадлежит клиенту');
    checkActive(payer);
    const treasury = bank.wallets.find((wallet) => wallet.customer.id === treasuryId);
    if (!treasury || !payeeAccountNumber.startsWith('03'))
      reject('not_budget', 'Этот счет не относится к бюджету', { field: 'payeeAccountNumber' });
    fields.set('walletId', walletId);
    fields.set('payeeWalletId', treasury.customer.walletId).set('payeeWalletNumber', treasury.number);
    return transfer(payer, treasury, sent.amount);
  },
};

/** The fields that only payments to the budget have in the history. */
export const budgetOperation = (fields: Map<string, unknown>) => ({
  intermediaryName: fields.get('factPayeeName'),
  counterpartyInn: fields.get('payeeInn'),
  counterpartyKpp: fields.get('payeeKpp'),
  counterpartyBankCorrespondentAccount: fields.get('payeeAccountNumber'),
  counterpartyAccount: fields.get('payeeWalletNumber'),
  uin: fields.get('uin'),
});

const records = {
  tax_status: [
    { code: '01', description: 'Налогоплательщик – юридическое лицо' },
    { code: '13', description: 'Налогоплательщик – физическое лицо' },
  ],
  tax_reason: [
    { code: '0', description: 'Не указан' },
    { code: 'ТП', description: 'Платежи текущего года' },
  ],
};

export const dictionaries: Routes = {
  'POST /json/dictionary/list': withBody(
    v.strictObject({ type: v.picklist(['tax_status', 'tax_reason']), max: v.number(), offset: v.number() }),
    ({ type, max, offset }) => records[type].slice(offset, offset + max),
  ),
};
