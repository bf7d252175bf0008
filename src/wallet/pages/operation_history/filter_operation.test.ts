// The search in the wallet's history.
import { expect, test } from 'vitest';
import type { PaymentDto } from '~/wallet/core/history/wallet_history';
import { paymentNames } from '~/wallet/pages/payments';
import { filterOperation } from './filter_operation';

const operations = [
  { amount: 149.5, operationType: 'C2C', purpose: 'Счет 7 (№7), Семёнов' },
  { amount: -150, operationType: 'BUY', dateTime: new Date(2024, 0, 5, 23, 59) },
  { amount: 150.55, operationType: 'B2B', counterpartyName: 'ООО "Попов и сын"' },
  { amount: 1000, operationType: 'C2B', purpose: 'Оплата по договору', operationId: 'A1B2' },
  { amount: -1000.5, operationType: 'C2C', purpose: 'Оплата по договору', counterpartyAccount: '40817810099910004312' },
] as PaymentDto[];

test.each([
  ['', [0, 1, 2, 3, 4]],
  ['150', [0, 1]],
  ['150,5', [2]],
  ['1 000', [3]],
  ['150 перевод', [0]],
  ['ПОПОЛНЕНИЕ', [1]],
  ['05.01.2024', [1]],
  ['попов', [2]],
  ['\u2068Семенов\u2069', [0]],
  // Amounts with a sign and a currency, copied from a page or typed.
  ['\u202a-1 000,50 ₽\u202c', [4]],
  ['+150руб. перевод', [0]],
  ['a1b2', [3]],
  ['перевод договор', [4]],
  // These searches look for a text, although they contain a number.
  ['40817810099910004312', [4]],
  ['40817 810 0 9991 0004312', [4]],
  ['счет 7', [0]],
  ['№7', [0]],
  // A short number without words is searched only as an amount, although some texts contain it too.
  ['7', []],
  ['нет такого', []],
])('the search for "%s" finds the right operations', (search, found) => {
  const shown = filterOperation(paymentNames.wallet_transfer.type, operations, search);
  expect(shown.map((operation) => operations.indexOf(operation))).toEqual(found);
});
