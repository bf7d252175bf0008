// Requests for the customer's data and products, and the logout.
import * as v from 'valibot';
import { type Routes, withBody } from './route';
import type { Sessions } from './sessions';
import type { BankState } from './state';

export const customers = (bank: BankState): Routes => ({
  'GET /customer/getCustomer': withBody(
    v.strictObject({ applicationType: v.nullable(v.string()) }),
    (_, { customer: { id, name, requisites } }) => [
      {
        id,
        name,
        current: true,
        isCorporate: Boolean(requisites),
        type: requisites ? 'UL' : 'FL',
        customAddress: null,
      },
    ],
  ),

  'GET /product/list': withBody(v.strictObject({ hideInvisible: v.boolean() }), (_, { customer }) =>
    customer.products.map((product) => {
      const account = bank.accounts.get(product.number ?? '');
      if (!account) return product;
      const rubles = account.kopecks / 100;
      return { ...product, balance: rubles, availableBalance: rubles };
    }),
  ),
});

export const logout = (sessions: Sessions): Routes => ({
  'POST /json/auth/logout': ({ session }) => {
    sessions.end(session.id);
    return {};
  },
});
