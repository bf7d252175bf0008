// The initial data of the bank stand-in: customers with and without a wallet, a person and a company to pay, and the
// treasury.
import { company, person, revoked } from '~standin/sdk/seed';
import { seedAutoPayments } from './auto_payments';
import type { Account, BankState, Customer } from './state';
import { newWallet } from './wallets';

export const personId = 1001;
export const companyId = 2002;
export const treasuryId = 5005;
/** A person who has no wallet yet. */
export const newcomerId = 6006;
/** A person whose wallet has a revoked certificate. */
export const revokedId = 7007;
/** A company that has no wallet yet, and whose certificates are issued by hand. */
export const servedByHandId = 8008;

/** Customers whom the others can pay. */
export const payees = {
  person: { phone: '+79004004004', account: '40901810000000004004' },
  company: { phone: '+79003003003', account: '40901810000000003003' },
};

const requisites = { bankName: 'Банк', bic: '044525000', corrAccount: '30101810000000000000', inn: '', kpp: '' };

const account = (customerId: number, id: number, number: string, ownerName: string, more: object = {}) => ({
  category: 'account',
  id,
  number,
  customerId,
  name: 'Текущий счет',
  currency: 'RUB',
  state: 'OPEN',
  type: 'current',
  allowInPayments: true,
  allowOutPayments: true,
  defaultAccount: false,
  attributes: {},
  requisites: { ...requisites, ownerName },
  ...more,
});

/** Creates new data for each bank, because a test may change them. */
export function seed(): Pick<BankState, 'customers' | 'accounts' | 'wallets' | 'autoPayments'> {
  const ivanov: Customer = {
    id: personId,
    name: person.name,
    participantId: person.participantId,
    walletId: person.walletId,
    phone: '+79001234567',
    products: [
      account(personId, 1, '40817810000001234567', 'Иванов И. И.', { defaultAccount: true }),
      account(personId, 5, '40817810000009999999', 'Иванов И. И.', { state: 'CLOSED', balance: 0, requisites: [] }),
      {
        category: 'card',
        id: 2,
        name: 'Карта',
        number: '40817810000007654321',
        pan: '220000******1234',
        currency: 'RUB',
        balance: { RUB: 10.5 },
        availableBalance: 10.5,
        state: 'Blocked',
        brand: 'mir',
        expDate: '2027-12-31',
        locked: false,
      },
      {
        category: 'deposit',
        id: 3,
        name: 'Вклад',
        number: '42301810000000000001',
        currency: 'RUB',
        balance: 100,
        amount: 100,
        contractAmount: '100.0',
        interestCharges: '0.0',
        state: 'open',
        additionalParams: { sum_withdrawal: '1500.50' },
      },
      {
        category: 'loan',
        id: 4,
        productName: 'Кредит',
        currency: 'RUB',
        amount: 5000,
        overdraft: false,
        repaymentAccount: '40817810000001234567',
        paymentDate: '2027-01-31',
        requisites: {},
        tranches: [],
      },
    ],
  };
  const romashka: Customer = {
    id: companyId,
    name: company.name,
    participantId: company.participantId,
    walletId: company.walletId,
    phone: '+79007654321',
    requisites: { ogrn: '1027700000020', inn: '7700000020', kpp: '770001001' },
    products: [
      account(companyId, 11, '40702810000002000001', company.name, { name: 'Расчетный счет', defaultAccount: true }),
      account(companyId, 12, '40702810000002000002', company.name, {
        name: 'Новый счет',
        state: 'NOT_OPEN',
        balance: 0,
      }),
    ],
  };
  const vasilek: Customer = {
    id: 3003,
    name: 'ООО "Василек"',
    participantId: 'g.ru.cbrdc.prt.org.3003',
    walletId: '4070100000000003003',
    phone: payees.company.phone,
    requisites: { ogrn: '1037700000030', inn: '7700000030', kpp: '770001001' },
    products: [],
  };
  const petrova: Customer = {
    id: 4004,
    name: 'Петрова Анна Сергеевна',
    participantId: 'g.ru.cbrdc.prt.ind.4004',
    // Real wallet ids have this format. The other ids in this file are short so that they are easy to read.
    walletId: '1.04.00400.400.400.4f0c1c5e-6f0b-4d0a-9a51-0d6f5a3c7e44',
    phone: payees.person.phone,
    products: [],
  };
  const treasury: Customer = {
    id: treasuryId,
    name: 'Федеральное казначейство',
    participantId: 'g.ru.cbrdc.prt.org.5005',
    walletId: '4070100000000005005',
    phone: '+79005005005',
    requisites: { ogrn: '1057700000050', inn: '7700000050', kpp: '770001001' },
    products: [],
  };
  const sidorova: Customer = {
    id: newcomerId,
    name: 'Сидорова Мария Петровна',
    participantId: 'g.ru.cbrdc.prt.ind.6006',
    walletId: '4070100000000006006',
    phone: '+79006006006',
    products: [account(newcomerId, 21, '40817810000006006006', 'Сидорова М. П.', { defaultAccount: true })],
  };
  const belova: Customer = {
    id: revokedId,
    name: revoked.name,
    participantId: revoked.participantId,
    walletId: revoked.walletId,
    phone: '+79007007007',
    products: [account(revokedId, 31, '40817810000007007007', 'Белова О. П.', { defaultAccount: true })],
  };
  const zarya: Customer = {
    id: servedByHandId,
    name: 'ООО "Заря"',
    participantId: 'g.ru.cbrdc.prt.org.8008',
    walletId: '4070100000000008008',
    phone: '+79008008008',
    requisites: { ogrn: '1087700000080', inn: '7700000080', kpp: '770001001' },
    isServedByHand: true,
    products: [account(servedByHandId, 41, '40702810000008008008', 'ООО "Заря"', { defaultAccount: true })],
  };
  const accounts: Account[] = [
    { number: '40817810000001234567', customer: ivanov, kopecks: 1_500_50 },
    { number: '40702810000002000001', customer: romashka, kopecks: 250_000_00 },
    { number: '40817810000006006006', customer: sidorova, kopecks: 30_000_00 },
    { number: '40817810000007007007', customer: belova, kopecks: 12_000_00 },
    { number: '40702810000008008008', customer: zarya, kopecks: 90_000_00 },
  ];
  const wallets = [
    newWallet('40901810000000001001', ivanov, 1_000_00),
    newWallet('40901810000000002002', romashka, 50_000_00),
    newWallet(payees.company.account, vasilek, 0),
    newWallet(payees.person.account, petrova, 0),
    newWallet('40901810000000005005', treasury, 0),
    newWallet('40901810000000007007', belova, 700_00),
  ];
  return {
    customers: [ivanov, romashka, vasilek, petrova, treasury, sidorova, belova, zarya],
    accounts: new Map([...accounts, ...wallets].map((account) => [account.number, account])),
    wallets,
    autoPayments: seedAutoPayments(ivanov, petrova),
  };
}
