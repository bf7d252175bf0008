import { expect, test } from 'vitest';
import { Route } from '~/toolkit/route';
import { clearPetitionRouters } from './clear_petition_routers';

const isConfirmWindowDialog = new Route(() => null, { arguments: { isConfirmWindowDialog: true } });
const isProgressDialog = new Route(() => null, { arguments: { isProgressDialog: true } });
const b2b = ['petition/wallet_b2b_transfer/edit/7', 'petition/wallet_b2b_transfer/sign/7'];

test.each<[string, (string | Route)[], number, string?, string[]?]>([
  [
    'the pages of one document and the dialogs over them',
    ['summary', ...b2b, isConfirmWindowDialog, isProgressDialog],
    1,
  ],
  ['a document of another type stays', ['petition/wallet_b2b_transfer_old/1', 'petition/other', ...b2b], 2],
  ['no document on top', [...b2b, 'summary'], 3],
  ['a dialog without a document', ['summary', isConfirmWindowDialog], 1],
  ['an operation of the wallet', ['cbr_pm/details/5', 'cbr_pm/close_auto_payment/3'], 1, 'cbr_pm/'],
  [
    'the pages that led to the operation',
    ['cbr_pm/details/5', 'cbr_pm/auto_payment_details/3', 'cbr_pm/close_auto_payment/3'],
    1,
    'cbr_pm/',
    ['cbr_pm/auto_payment_details'],
  ],
])('closes the pages of the topmost document or operation, and no others: %s', (_, history, left, start, more) => {
  const routes = history.map((name) => (typeof name === 'string' ? new Route(() => null, { name }) : name));
  expect(routes.findLastIndex(clearPetitionRouters(start, more)) + 1).toBe(left);
});
