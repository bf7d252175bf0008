import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Injector } from '~/ravel_app/injector/injector';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { startModule } from '~standin/driver/module';
import { person } from '~standin/sdk/seed';

const path = '/fl-dc-core/restrictions/all';

test('describes each restriction in words, and leaves out codes for which the module has no text', async () => {
  const { bank, open, sees } = await startModule({ owner: person });
  bank.wallet(person.walletId).restrictions = [
    { code: 'ARREST', name: 'Арест', amount: 1500.5, governmentType: 'FBFS', docNumber: '12-34' },
    { code: 'arrest', name: 'Приостановление', governmentDocType: 'TPOO' },
    // With codes that the module doesn't know.
    { code: 'ARREST', name: 'Арест', amount: 1, governmentType: 'NEW', docNumber: '56' },
    { code: 'NEW', name: 'Лимит', governmentDocType: 'NEW' },
  ];
  await open('cbr_pm/restrictions');
  await sees('Установлен арест');
  const texts = page
    .getByRole('listitem')
    .elements()
    .map((item) => [...item.children].map((row) => row.textContent));
  expect(texts).toEqual([
    [
      'Установлен арест на счет цифрового рубля',
      '- Операции приостановлены, заблокированные средства: 1500,50 рублей',
      '- Орган, установивший ограничение: Федеральная служба судебных приставов (ФССП)',
      '- Номер документа основания: 12-34',
    ],
    [
      'Наименование ограничения на счет цифрого рубляПриостановление',
      'Тип документаРешение о приостановлении операций',
    ],
    [
      'Установлен арест на счет цифрового рубля',
      '- Операции приостановлены, заблокированные средства: 1,00 рублей',
      '- Номер документа основания: 56',
    ],
    ['Наименование ограничения на счет цифрого рубляЛимит'],
  ]);
});

test.each([
  ['the bank fails', 1],
  ['there is no wallet', 0],
])('shows an error instead of an endless spinner when %s', async (_, requests) => {
  const { bank, call, open, sees } = await startModule({ owner: person });
  bank.failNext(path, { status: 502 });
  await call('getWalletInfo');
  if (requests === 0) Injector.get(WalletState).forgetWallet();
  await open('cbr_pm/restrictions');
  await sees('Произошла ошибка');
  expect(page.getByText('Загрузка').elements()).toEqual([]);
  expect(bank.requests(path)).toHaveLength(requests);
});

test('tells the customer if the wallet has no restrictions', async () => {
  const { open, sees } = await startModule({ owner: person });
  await open('cbr_pm/restrictions');
  await sees('Ограничений нет');
});
