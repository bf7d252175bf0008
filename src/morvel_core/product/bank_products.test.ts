// The server's product list is converted to typed products. Amounts, states and dates can have several forms.
import { afterEach, expect, test, vi } from 'vitest';
import { Injector } from '~/ravel_app/injector/injector';
import { productList, readProducts } from './product_list.fixture';

afterEach(() => {
  Injector.rootProviders.clear();
  vi.restoreAllMocks();
});

test('reads a product of each kind, and no products from an empty reply', async () => {
  expect(await readProducts(productList)).toMatchObject([
    {
      category: 'account',
      id: '1',
      state: 'open',
      availableBalance: 1500.5,
      accountType: 'current',
      bankBic: '044525000',
      correspondentAccount: '30101810000000000000',
    },
    { category: 'card', state: 'blocked', balance: 10.5, endDate: new Date(2027, 11, 31) },
    { category: 'deposit', availableBalance: 100, contractAmount: 100, sumWithdrawal: 1500.5, defaultAccount: false },
    { category: 'loan', name: 'Кредит', state: 'open', balance: 0, paymentDate: new Date(2025, 0, 31) },
  ]);
  for (const none of [null, '']) expect(await readProducts(none)).toEqual([]);
  await expect(readProducts({})).rejects.toThrow();
});

test.each([
  [{ state: 'NOT_OPEN' }, { state: 'notOpen' }],
  [{ state: 'CLOSED' }, { state: 'close' }],
  [{ state: 'LOST_PIN' }, { state: 'lost_pin' }],
  [{ state: 'new' }, { state: 'NEW' }],
  [{ state: 'unheard-of' }, { state: 'open' }],
  [{ balance: { RUB: 10.5 } }, { balance: 10.5 }],
  [{ balance: { USD: 10.5 } }, { balance: 0 }],
  [{ availableBalance: 5, amount: 7 }, { availableBalance: 5 }],
  [{ availableBalance: { RUB: 5 }, amount: 7 }, { availableBalance: 7 }],
  [{ availableBalance: { RUB: 5 } }, { availableBalance: 5 }],
  [
    { endDate: '31.12.2025', name: null },
    { endDate: new Date(2025, 11, 31), name: undefined },
  ],
  [
    { requisites: [], id: null },
    { bankBic: '', id: 'null', tariffPlanCode: '', availBalanceRub: 0 },
  ],
  [
    { blockagesAmount: '12.50', tariffPlanCode: 7 },
    { blockagesAmount: 12.5, tariffPlanCode: '7' },
  ],
  [
    { blockagesAmount: 'none', startDate: 'soon' },
    { blockagesAmount: undefined, startDate: undefined },
  ],
  [
    { category: 'loan', tranches: [{ state: 'CLOSED', amount: '12.50', term: 3 }, null, { rate: 7 }] },
    { tranches: [{ state: 'close', amount: 12.5, term: '3' }, { rate: 7 }] },
  ],
  [{ category: 'loan', tranches: {} }, { tranches: undefined }],
  [
    { category: 'card', lockedFromDbo: true, attributes: { a: 1 } },
    { attributes: new Map<string, unknown>([['a', 1]]).set('lockedFromDbo', true) },
  ],
  [{ category: 'deposit', attributes: {}, additionalParams: { a: 1 } }, { attributes: new Map([['a', 1]]) }],
  [
    { category: 'deposit', additionalParams: { sum_withdrawal: 'all' }, allowOutPayments: false },
    { sumWithdrawal: 0, contractAmount: 0, amount: 0, allowOutPayments: false },
  ],
])('a product with %j is read as one with %j', async (json, expected) => {
  const [product] = await readProducts([{ category: 'account', id: 1, currency: 'RUB', ...json }]);
  expect(product).toEqual(expect.objectContaining(expected));
});

test('an attribute called "__proto__" is stored like any other', async () => {
  const [product] = await readProducts([JSON.parse('{"category": "account", "attributes": {"__proto__": {"a": 1}}}')]);
  expect(product?.attributes).toEqual(new Map([['__proto__', { a: 1 }]]));
});

test('leaves out a product with a wrong value, and logs the name of the field but not the value', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const [account] = productList;
  const odd = [{ category: 'bond' }, { ...account, number: 40817 }, { ...account, endDate: 'soon' }, 'text'];
  expect(await readProducts([...odd, account])).toHaveLength(1);
  expect(warn.mock.calls.flat()).toEqual([
    'A product is left out: "category" should be ("account" | "card" | "deposit" | "loan")',
    'A product is left out: "number" should be string',
    'A product is left out: "endDate" should be Date',
    'A product is left out: it is no object',
  ]);
});
