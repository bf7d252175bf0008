import { expect, test, vi } from 'vitest';
import { transferItems } from './transfer_items';

vi.mock('../payments', () => ({
  walletActions: [
    { code: 'sell', icon: 'transfer_to_yourself', route: 'petition/wallet_sell' },
    { code: 'budget', icon: 'gis-gmp', route: 'cbr_pm/budget' },
    { code: 'qr', icon: 'qr', route: 'payment/qr', allowedType: 'physical' },
    { code: 'registry', icon: 'document', route: 'registries', allowedType: 'corporate' },
  ],
}));

const person = ['sell', 'budget', 'qr'];
const company = ['sell', 'budget', 'registry'];
const help = { code: 'help', route: 'help', label: 'Помощь' };

test.each<[string, unknown, string[], string[]]>([
  ['no setting', undefined, person, company],
  ['a setting that isn’t a list', { code: 'qr', disable: true }, person, company],
  ['an item removed', [{ code: 'qr', disable: true }], ['sell', 'budget'], company],
  ['an unknown item removed', [{ code: 'help', disable: true }], person, company],
  ['an item for companies only', [{ code: 'sell', allowedType: 'corporate' }], ['budget', 'qr'], company],
  ['a new item', [help], [...person, 'help'], [...company, 'help']],
  ['a new item added and removed again', [help, { code: 'help', disable: true }], person, company],
])('offers persons and companies the right payments: %s', (_, setting, physical, corporate) => {
  const codes = (type: 'physical' | 'corporate') => transferItems(setting, type).map(({ code }) => code);
  expect([codes('physical'), codes('corporate')]).toEqual([physical, corporate]);
});

test('the setting “transfer_items” can replace single values of an item in the list of transfers', () => {
  const [, budget] = transferItems([{ code: 'budget', route: 'other', icon: null }], 'physical');
  expect(budget).toMatchObject({ code: 'budget', icon: 'gis-gmp', route: 'other' });
});
