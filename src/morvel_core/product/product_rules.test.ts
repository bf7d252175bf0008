// Which products match the rules of a right, and how the rules sort products.
import { afterEach, expect, test, vi } from 'vitest';
import { type RightSource, readRight } from '~/morvel_core/rights/right';
import { Injector } from '~/ravel_app/injector/injector';
import { CbrPm } from './cbr_pm';
import { readProducts } from './product_list.fixture';
import { isOffered, sortByRules } from './product_rules';

afterEach(() => {
  Injector.rootProviders.clear();
  vi.restoreAllMocks();
});

/**
 * Applies a right to these products and a wallet, and returns the ids of the products that it offers. By default, a
 * product's number is its id.
 */
async function apply(source: RightSource, list: readonly { id: string }[]) {
  const accounts = list.map((json) => ({ category: 'account', number: json.id, ...json }));
  const products = [...(await readProducts(accounts)), new CbrPm({ id: 'wallet' })];
  const right = readRight(source);
  const offered = products.filter((product) => isOffered(right, product, products));
  return sortByRules(right.order, offered, products)
    .map(({ id }) => id)
    .join(', ');
}

const list = [
  { id: 'plain', availableBalance: 1, allowOutPayments: true, currency: 'rub', type: 'current' },
  { id: 'metal', attributes: { keepraAccount: '1' }, type: 'metal' },
  { id: 'keepra', attributes: { keepraAccount: '1', tariff: 'Family' }, state: 'blocked' },
  { id: 'c1', type: 'card' },
  { id: 'c2' },
  { id: 'd1' },
  { id: 'card', category: 'card', number: 'c1' },
  { id: 'closed card', category: 'card', number: 'c2', state: 'CLOSED' },
  { id: 'deposit', category: 'deposit', number: 'd1' },
  { id: 'credit', category: 'loan', repaymentAccount: 'c1', overdraft: true },
  { id: 'loan', category: 'loan', repaymentAccount: 'c1' },
];

test.each([
  ['account', 'plain, metal, keepra, c1, c2, d1'],
  ['card', 'card, closed card'],
  ['deposit', 'deposit'],
  ['loan', 'credit, loan'],
  ['keepraAccount', 'keepra'],
  ['depositAccount', 'd1'],
  ['cardsAccount', 'c1'],
  ['anyCardsAccount', 'c1, c2'],
  ['allAnyCardsAccount', 'c1'],
  ['loanForCreditCard', 'credit'],
  ['loanCard', 'c1, card'],
  ['loanCardAccount', 'c1, card'],
  ['positiveBalance', 'plain'],
  ['!account', 'card, closed card, deposit, credit, loan, wallet'],
  ['allowOutPayments', 'plain'],
  ['state: !open', 'keepra, closed card, wallet'],
  ['!state: blocked', 'keepra'],
  ['type: Metal,  current', 'plain, metal'],
  ['currency: RUB', 'plain'],
  ['category: CbrPm', 'wallet'],
  ['keepraAccount: 1', 'metal, keepra, c1, d1, card, deposit'],
  ['tariff: (^Fam)', 'keepra'],
  ['^c\\d', 'c1, c2, card, closed card'],
  ['constructor', ''],
])('the rule "%s" selects these products: %s', async (rule, ids) => {
  expect(await apply([rule], list)).toBe(ids);
});

test('offers products that match "include" but not "exclude", unless "enabled" or "disable" overrides these rules', async () => {
  const exclude = ['cardsAccount', 'type: metal', 'allowOutPayments: false'];
  expect(await apply({ include: ['account', 'loan'], exclude }, list)).toBe('plain');
  expect(await apply({ exclude: ['account'] }, list)).toBe('card, closed card, deposit, credit, loan, wallet');
  expect(await apply(['account', 'disable'], list)).toBe('');
  expect(await apply({ include: ['enabled'], exclude: ['account'] }, list.slice(0, 2))).toBe('plain, metal, wallet');
});

test('a rule that is no valid regular expression is logged and matches nothing', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(await apply(['*'], list.slice(0, 1))).toBe('');
  expect(warn.mock.calls[0]).toEqual(['Ошибка фильтрации продукта', expect.any(SyntaxError)]);
});

test('sorts two products by the first rule that ranks them differently', async () => {
  const order = ['currency: RUB, USD', '!hidden', 'type: bonus, current'];
  const accounts = [
    { id: 'euro', currency: 'EUR', type: 'bonus' },
    { id: 'hidden', currency: 'RUB', type: 'bonus', attributes: { hidden: true } },
    { id: 'dollar', currency: 'USD' },
    { id: 'other', currency: 'RUB' },
    { id: 'current', currency: 'RUB', type: 'current' },
    { id: 'same', currency: 'rub', type: 'CURRENT' },
  ];
  expect(await apply({ include: ['account'], order }, accounts)).toBe('current, same, other, hidden, dollar, euro');
});
