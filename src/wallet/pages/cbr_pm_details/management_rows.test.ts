import { expect, test } from 'vitest';
import { managementRows } from './management_rows';

test.each([
  ['open', 'block close terminate reg_data reissue revoke'],
  ['blocked', 'unblock close terminate'],
  ['close', 'reg_data reissue revoke'],
  ['pending', 'close terminate reg_data reissue revoke'],
  [undefined, 'close terminate reg_data reissue revoke'],
] as const)('offers the right operations for a wallet in the state "%s"', (state, codes) => {
  const rows = managementRows({ state, id: 'a/b' });
  expect(rows.map(({ code }) => code).join(' ')).toBe(codes);
});
