// Tests that the page that simulates the bank's app follows docs/host.md.
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { card, cardPage, codes, companyPayments, password, personPayments } from './entries';

test('opens exactly the pages of the module that docs/host.md lists', () => {
  const contract = readFileSync(new URL('../../docs/host.md', import.meta.url), 'utf8');
  const [, section = ''] = contract.split('### Pages that the app opens');
  const named = [...section.matchAll(/^\|.*\| `((?:cbr_pm|petition)\/[^`]+)`/gm)].map(([, page]) => page);
  const entries = [...card, cardPage, password, ...codes, ...personPayments, ...companyPayments];
  expect(new Set(entries.flatMap(({ page }) => page || []))).toEqual(new Set(named));
});
