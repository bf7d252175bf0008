// The paths that each server expects, the gateway's raw replies, and the password of the TLS key.
import { expect, test } from 'vitest';
import { readReply } from '~/morvel_core/api_client/read_reply';
import { randomPin } from './random_pin';
import { readRawReply } from './tls_api_client';
import { walletPath } from './wallet_path';

test.each([
  ['/api/cbr_pm/getWalletInfo', '/cbr_pm/getWalletInfo'],
  ['/wallet/customer/getCustomer', '/customer/getCustomer'],
  ['/fl-dc-core/cert/download?uuid=1', '/cert/download?uuid=1'],
  ['/auto-payments/list', '/auto-payments/list'],
])('gives the path %s the prefix that each server expects', (path, bare) => {
  expect(walletPath(path, '/fl-dc-core', '/fl-dc-core')).toBe(`/fl-dc-core${bare}`);
  expect(walletPath(path, '/wallet_fl', '/fl-dc-core')).toBe(`/wallet_fl${bare}`);
});

test.each([
  ['an empty list without a content type', 'HTTP/1.1 200', '[]', []],
  ['JSON', 'CONTENT-TYPE : Application/JSON;charset=UTF-8', '"text"', 'text'],
  ['HTML that is declared as JSON', 'Content-Type: application/json', '<html>', '<html>'],
  ['text', 'Content-Type: text/plain', '17', '17'],
  ['no content', null, null, ''],
])('reads a reply with %s', (_what, headers, response, expected) => {
  const reply = readReply(readRawReply({ statusCode: 200, headers, response }));
  expect(reply).toEqual({ statusCode: 200, response: expected });
});

test('a random password has upper-case and lower-case letters, digits and special characters', () => {
  const pins = Array.from({ length: 200 }, randomPin);
  for (const pin of pins) expect(pin).toMatch(/^(?=.*[A-Z])(?=.*[a-z])(?=.*\d)(?=.*[^A-Za-z\d]).{6,12}$/);
  expect(new Set(pins.map(({ length }) => length)).size).toBe(7);
});
