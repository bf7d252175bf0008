// Statements in the whole module: each kind is ordered, listed and read.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { dictionary } from '~/toolkit/dictionary';
import { startModule } from '~standin/driver/module';
import { person } from '~standin/sdk/seed';

beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
});

const shot = async (name: string) => {
  await new Promise((resolve) => setTimeout(resolve, 700));
  await page.screenshot({ path: `/work/main/node_modules/.st/${name}.png` });
};

test.each(['light', 'dark'])('order %s', { timeout: 60_000 }, async (mode) => {
  if (mode === 'dark') await page.viewport(320, 640);
  const { bank, open, tap, sees, routes, enterCode } = await startModule({ owner: { ...person, password: undefined }, preferences: mode === 'dark' ? [['theme', 'dark'], ['currentTheme', 'dark']] : [] });
  const owner = bank.wallet(person.walletId).customer;
  bank.state.closedWallets.push({ customer: owner, walletId: 'old', walletNumber: '40901810000000007777', startDate: '2024-02-01', endDate: '2025-03-31' });
  const wallet = `cbr_pm/details/${person.walletId}`;
  await open(wallet);
  await open('petition/wallet_order_notice');
  await sees('Дата от - до');
  await userEvent.click(page.getByRole('combobox'));
  await shot(`${mode}_select`);
  await userEvent.click(page.getByText(/7777/).first());
  await shot(`${mode}_closed`);
  await tap('Заказать');
  await enterCode();
  await sees('Документ формируется');
  await open('cbr_pm/order_report_list');
  await shot(`${mode}_list`);
  await tap(/^Извещение/);
  await tap(/pdf/);
  await expect.element(page.getByRole('img', { name: 'Statement' })).toBeVisible();
  await shot(`${mode}_pdf`);
  await open(wallet);
  bank.state.petitions[0]?.fields.set('operationId', 'op-1');
  const args = dictionary({ operation: { amount: -100, operationId: 'op-1', operationType: 'C2C', dateTime: new Date(), counterpartyName: 'Петрова' } });
  Injector.get(NavigatorKey).rootState.pushNamed(`petition/wallet_by_phone_transfer/history_view/${person.walletId}`, args);
  await sees('Заказать распоряжение');
  await shot(`${mode}_op`);
  await tap('Заказать распоряжение');
  await enterCode();
  await sees('Документ формируется');
  console.log(routes());
  Injector.get(NavigatorKey).rootState.pushNamed(`petition/wallet_by_phone_transfer/history_view/${person.walletId}`, args);
  await sees('Справки');
  await shot(`${mode}_op2`);
});
