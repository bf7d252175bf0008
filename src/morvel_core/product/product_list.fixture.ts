// A reply of the bank's server with one product of each kind, and a function that reads such replies.
import { firstValueFrom, of } from 'rxjs';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { loadProducts } from './bank_products';

export function readProducts(reply: unknown) {
  Injector.rootProviders.set(ApiClient, { send: () => of(reply) });
  return firstValueFrom(loadProducts());
}

export const productList = [
  {
    category: 'account',
    id: 1,
    name: 'Текущий счет',
    number: '40817810000001234567',
    currency: 'RUB',
    balance: 1500.5,
    availableBalance: 1500.5,
    state: 'OPEN',
    type: 'current',
    allowInPayments: true,
    allowOutPayments: true,
    defaultAccount: true,
    customerId: 7,
    attributes: {},
    requisites: {
      bankName: 'Банк',
      bic: '044525000',
      corrAccount: '30101810000000000000',
      inn: '',
      kpp: '',
      ownerName: 'Иванов И. И.',
    },
  },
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
    paymentDate: '2025-01-31',
    requisites: {},
    tranches: [],
  },
];
