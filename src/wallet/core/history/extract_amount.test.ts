// Finds the amount in the search text of the history.
import { expect, test } from 'vitest';
import { extractAmount } from './extract_amount';

test.each([
  ['кофе 1 500,00 Анна', 1500, 'кофе|Анна'],
  ['кофе|100', 100, 'кофе|'],
  ['0.5', 0.5, ''],
  ['счет 1.2.3  7', 7, 'счет 1.2.3|'],
  ['a||b', undefined, 'a|b'],
  ['|', undefined, ''],
  ['. ,', undefined, '. ,'],
])('separates the amount, if there is one, from the rest of "%s"', (search, amount, rest) => {
  expect(extractAmount(search)).toEqual({ ...(amount && { amount }), rest });
});
