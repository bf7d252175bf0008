// The details of a payment in the history. They depend on the kind of payment and on the wallet's owner.
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { dictionary } from '~/toolkit/dictionary';
import { startModule } from '~standin/driver/module';
import { company, type KeyOwner, person } from '~standin/sdk/seed';

const operation = {
  amount: 100,
  operationId: 'op-1',
  dateTime: new Date(2024, 2, 5, 14, 7, 9),
  purpose: 'Букет',
  merchantName: 'Ромашка',
  intermediaryName: 'Первый банк',
  counterpartyName: 'Петрова Анна',
  counterpartyAccount: '40817810000001234567',
  counterpartyBankName: 'Второй банк',
  counterpartyBankBic: '044525000',
};
const account = '40817 810 0 0000 1234567';
const otherBank = { counterpartyBankBic: '1' };

const kinds: [code: string, type: string, owner: KeyOwner, changes: object, title: string, rows: string[]][] = [
  [
    'wallet_replenishment',
    'BUY',
    person,
    otherBank,
    'Пополнение счета цифрового рубля',
    ['Банк плательщика: Второй банк', `Счет списания: ${account}`, 'Банк отправителя: Первый банк'],
  ],
  [
    'wallet_replenishment',
    'BUY',
    company,
    {},
    'Пополнение счета цифрового рубля',
    ['Банк плательщика: Первый банк', `Счет списания: ${account}`, 'Банк отправителя: Второй банк'],
  ],
  [
    'wallet_sell',
    'SELL',
    person,
    otherBank,
    'Вывод средств со счета цифрового рубля',
    ['Банк плательщика: Первый банк', `Номер счета получателя: ${account}`, 'Банк получателя: Второй банк'],
  ],
  [
    'wallet_sell',
    'SELL',
    company,
    { ...otherBank, counterpartyBankName: '' },
    'Вывод средств по счету цифрового рубля',
    ['Банк плательщика: Первый банк', 'Назначение: Букет', 'Бик банка получателя: 1'],
  ],
  [
    'wallet_b2c_refund_transfer',
    'B2C',
    person,
    {},
    'Возврат',
    [
      'Банк плательщика: Второй банк',
      'Наименование ТСП: Ромашка',
      `Номер счета цифрового рубля плательщика: ${account}`,
      'Назначение платежа: Букет',
    ],
  ],
  [
    'wallet_b2c_refund_transfer',
    'B2C',
    company,
    {},
    'Возврат',
    [
      'Наименование получателя: Петрова Анна',
      'Наименование ТСП: Ромашка',
      `Номер счета цифрового рубля получателя: ${account}`,
      'Банк плательщика: Первый банк',
      'Назначение платежа: Букет',
    ],
  ],
];

test.each(kinds)('the history shows details of %s (%s)', async (code, operationType, owner, changes, title, rows) => {
  const { open } = await startModule({ owner: { ...owner, password: undefined } });
  await open(`cbr_pm/details/${owner.walletId}`);
  const args = dictionary({ operation: { ...operation, operationType, ...changes } });
  Injector.get(NavigatorKey).rootState.pushNamed(`petition/${code}/history_view/${owner.walletId}`, args);
  await expect.element(page.getByRole('heading', { name: title })).toBeVisible();
  const heading = page.getByRole('heading', { name: 'Сведения о платеже' }).element();
  // Leave out the title, and the block at the end in which the customer can order a document.
  const blocks = [...(heading.parentElement?.children ?? [])].slice(1, -1);
  const shown = blocks.map((block) => [...block.children].map(({ textContent }) => textContent).join(': '));
  expect(shown[0]).toMatch(/^Тип операции: ./);
  // Ignore blocks below these rows, such as a list of documents.
  expect(shown.slice(1, rows.length + 4)).toEqual([
    'Дата платежа: 05.03.2024 14:07:09',
    'Сумма платежа: 100,00 ₽',
    ...rows,
    'Уникальный идентификатор операции: op-1',
  ]);
});
