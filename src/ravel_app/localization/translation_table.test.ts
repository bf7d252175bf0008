// Merging text tables, finding texts by their keys, and filling in placeholders.
import { expect, test } from 'vitest';
import { mergeDeep } from './merge_deep';
import { AppLocalizations, interpolateString } from './translation_table';

test('merges tables so that later ones override earlier ones, without changing them', () => {
  const first = { a: { x: 1, y: 2 }, b: 3, kept: { z: 1 }, text: 'old', list: [1, 2] };
  const merged = mergeDeep(first, { a: { x: 9 }, c: 4, kept: null, text: null }, { list: [3] });
  expect(merged).toEqual({ list: [3], a: { x: 9, y: 2 }, c: 4, kept: { z: 1 }, text: null, b: 3 });
  expect(Object.keys(merged)).toEqual(['list', 'a', 'c', 'kept', 'text', 'b']);
  expect(first.a).toEqual({ x: 1, y: 2 });
  expect(mergeDeep(first, {})).toBe(first);
});

test('names such as "__proto__" in a loaded table can never change built-in objects', () => {
  const merged = mergeDeep({ a: { b: 1 } }, JSON.parse('{"__proto__": {"hacked": "yes"}, "a": {"constructor": "x"}}'));
  expect(({} as { hacked?: string }).hacked).toBeUndefined();
  expect((merged as { hacked?: string }).hacked).toBeUndefined();
  expect(Object.keys(merged.a as object)).toEqual(['constructor', 'b']);
});

test.each([
  ['title', 'Перевод'],
  ['calendar.months', { may: 'мая' }],
  ['calendar.months.may', 'мая'],
  ['with.dot', 'как есть'],
  ['title.anything', 'Перевод'],
  ['errors.amount.nullable', 'Введите сумму'],
  ['errors.amount.other', undefined],
  ['calendar.years.may', undefined],
  ['constructor', undefined],
  ['errors.__proto__', undefined],
])('finds the right value, or none, for the key "%s"', (key, text) => {
  const table = new AppLocalizations({
    title: 'Перевод',
    'with.dot': 'как есть',
    calendar: { months: { may: 'мая' } },
    errors: { 'amount.nullable': 'Введите сумму', amount: { other: 'не сюда' } },
  });
  expect([table.translate(key), table.translate(key)]).toEqual([text, text]);
});

test.each([
  ['Осталось {count} из {count}', { count: '12' }, 'Осталось 12 из 12'],
  ['{missing} {constructor} {} {a-b}', { count: '12' }, '{missing} {constructor} {} {a-b}'],
  ['{{day}}', { day: '5' }, '{5}'],
  ['Оплата: {purpose}', { purpose: "$& и $'" }, "Оплата: $& и $'"],
  ['{first} {second}', { first: '{second}', second: 'x' }, 'x x'],
])('fills in the placeholders of the text "%s"', (text, values, filled) => {
  expect(interpolateString(text, values)).toBe(filled);
});
