// The wallet has the same JSON form in the platform's replies, in the phone's storage and in messages to the host.
import { expect, test } from 'vitest';
import { CbrPm } from './cbr_pm';

const json = {
  id: '41',
  number: '41',
  availableBalance: 900,
  currency: 'RUB',
  actualDateTime: '05.03.2024 14:07',
  state: 'open',
  certificate: true,
  account: '40801810000000000001',
  balance: 1000,
  hasBlockage: true,
  blockedBalance: 100,
  certRequestGuid: null,
  certsReady: null,
};

test('a wallet read from JSON is written in the same form, but without the date of the agreement', () => {
  const wallet = CbrPm.fromJson({ ...json, agreementDate: '01.02.2024' });
  expect(wallet).toMatchObject({ category: 'CbrPm', name: 'RUB', loaded: true, agreementDate: '01.02.2024' });
  expect(JSON.stringify(wallet.toJson())).toBe(JSON.stringify(json));
});

test('uses defaults for missing values, and writes a balance that was never loaded as null', () => {
  const empty = CbrPm.fromJson({});
  expect(empty).toMatchObject({ number: '', currency: '', balance: 0, certificate: false, hasBlockage: false });
  expect([empty.name, empty.state, empty.toJson().state]).toEqual([undefined, undefined, 'null']);
  expect(empty.actualDateTime).toMatch(/^\d\d\.\d\d\.\d{4} \d\d:\d\d$/);
  expect(new CbrPm()).toMatchObject({ balance: 0, availableBalance: 0, loaded: false });
  const unread = CbrPm.fromJson(new CbrPm({ id: '7', actualDateTime: '' }).toJson());
  expect([unread.isBalanceKnown, empty.isBalanceKnown]).toEqual([false, true]);
  expect(unread.toJson()).toMatchObject({ id: '7', balance: null, availableBalance: null });
});

test.each([
  ['ready', 'open'],
  ['notOpen', 'notOpen'],
  ['null', undefined],
  ['OPEN', undefined],
])('the state "%s" is read as %s', (state, expected) => {
  expect(CbrPm.fromJson({ state }).state).toBe(expected);
});
