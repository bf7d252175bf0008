import { expect, test } from 'vitest';
import { transferItems } from './transfer_items';

const person = ['replenish', 'sell', 'budget', 'by_phone', 'qr'];
const company = ['replenish', 'sell', 'budget', 'b2b_transfer', 'transfer_registry'];
const help = { code: 'help', route: 'help', label: 'Помощь' };

test.each<[string, unknown, string[], string[]]>([
  ['no setting', undefined, person, company],
  ['a setting of another kind', { code: 'qr', disable: true }, person, company],
  ['an item taken out', [{ code: 'qr', disable: true }], person.slice(0, 4), company],
  ['an unknown one taken out', [{ code: 'help', disable: true }], person, company],
  ['an item for companies only', [{ code: 'sell', allowedType: 'corporate' }], person.toSpliced(1, 1), company],
  ['a new item', [help], [...person, 'help'], [...company, 'help']],
  ['a new one taken out again', [help, { code: 'help', disable: true }], person, company],
])('%s', (_, setting, physical, corporate) => {
  const codes = (type: 'physical' | 'corporate') => transferItems(setting, type).map(({ code }) => code);
  expect([codes('physical'), codes('corporate')]).toEqual([physical, corporate]);
});

test('a changed item keeps its place and what the setting leaves out', () => {
  const [, , budget] = transferItems([{ code: 'budget', route: 'other', icon: null }], 'physical');
  expect(budget).toMatchObject({ code: 'budget', icon: 'gis-gmp', route: 'other' });
});
