// The customer orders statements and reads them in the list. Runs the whole module.
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { dictionary } from '~/toolkit/dictionary';
import { Bank } from '~standin/bank/bank';
import { addPayment } from '~standin/bank/seed_history';
import type { WalletStatus } from '~standin/bank/state';
import { startModule } from '~standin/driver/module';
import { touch } from '~standin/driver/tapping';
import { company, type KeyOwner, person } from '~standin/sdk/seed';

const wallet = `cbr_pm/details/${person.walletId}`;
const path = (request: string) => `/fl-dc-core/${request}`;
const heading = (name: string) => page.getByRole('heading', { name, exact: true });

async function start(owner: KeyOwner = person, bank?: Bank) {
  const module = await startModule({ owner: { ...owner, password: undefined }, ...(bank && { bank }) });
  const saved = () => module.bank.state.petitions.map(({ type, fields }) => ({ type, ...Object.fromEntries(fields) }));
  return { ...module, saved };
}

test('orders only one notice for a closed wallet, even if the customer taps the button twice', async () => {
  const { bank, open, tap, doubleTap, sees, enterCode, routes, saved } = await start();
  const { customer } = bank.wallet(person.walletId);
  const period = { startDate: '2024-02-01', endDate: '2025-03-31' };
  bank.state.closedWallets.push(
    { customer, walletId: 'old', walletNumber: '40901810000000007777', ...period },
    { customer, walletId: 'older', walletNumber: '40901810000000008888' },
  );
  await open(wallet);
  await touch(page.getByRole('tab', { name: 'Заказ справок' }));
  await tap('Заказать новую');
  await tap(/^Извещение/);
  await touch(page.getByRole('combobox'));
  await tap(/8888$/);
  expect(page.getByRole('button', { name: 'Обновить' }).elements()).toEqual([]);
  await touch(page.getByRole('combobox'));
  await tap(/7777/);
  await sees('Закрыт 31.03.2025');
  await doubleTap('Заказать');
  await enterCode();
  await sees('Документ формируется');
  expect(saved()).toEqual([
    expect.objectContaining({
      type: 'wallet_order_notice',
      walletId: 'old',
      fromDate: '2024-02-01T00:00:00.000',
      toDate: '2025-03-31T00:00:00.000',
    }),
  ]);
  await tap('В главный раздел счета цифрового рубля');
  await expect.poll(routes).toEqual(['summary', wallet]);
});

test('shows the form for ordering a notice once the wallet is loaded', async () => {
  const preferences = [[`_cbrPmWalletState_${person.walletId}`, null]] as const;
  const { call, open, sees, root } = await startModule({ owner: { ...person, password: undefined }, preferences });
  await open('petition/wallet_order_notice');
  expect(root.textContent).not.toContain('Заказать');
  await call('refreshWalletState');
  await sees(/1001/);
});

test('lists ordered statements with their states, and lets the customer search them and open their files', async () => {
  const { bank, host, open, back, tap, sees, hostCalls } = await start();
  host.on('files', () => ({ path: 'Извещение.txt' }));
  const { customer } = bank.wallet(person.walletId);
  for (const [type, docName] of [
    ['wallet_order_notice', 'Извещение'],
    ['wallet_order_report_account', 'Справка о счетах'],
    ['wallet_order_report', 'Распоряжение'],
  ] as const) {
    addPayment(bank, person.walletId, { type, amount: -1, at: new Date(2025, 2, 5, 14, 7) });
    bank.state.petitions.at(-1)?.fields.set('docName', docName).set('fromDate', '2024-02-01T00:00:00.000');
  }
  const [notice, certificate, order] = bank.state.petitions;
  const file = { id: 7, uuid: 'file', customer, name: 'Извещение.txt', bytes: new Uint8Array([1, 2]) };
  bank.state.files.push(file);
  notice?.attachments.push(file);
  Object.assign(certificate ?? {}, { state: 'SIGNING' });
  // The customer has closed the dialog for this order without confirming it.
  Object.assign(order ?? {}, { state: 'NEW' });

  await open('cbr_pm/order_report_list');
  await sees('Справка о счетах');
  const rows = page.getByRole('listitem').elements();
  expect(rows.map(({ textContent }) => textContent)).toEqual([
    '05 марта 2025, срРаспоряжениеНе подтверждено14:07',
    'Справка о счетах14:07',
    'Извещение14:07',
  ]);
  expect(
    page
      .getByRole('img')
      .elements()
      .map((mark) => mark.ariaLabel),
  ).toEqual(['Ожидание', 'Готово']);
  await tap('Распоряжение');
  await expect.element(heading('Запрос справки')).toBeVisible();
  await sees('Не подтверждено');
  await back();
  await page.getByPlaceholder('Поиск').fill(' извещение ');
  await expect.element(page.getByText('Справка о счетах')).not.toBeInTheDocument();
  await tap(/^Извещение/);
  await sees('01.02.2024');
  await tap(/txt/);
  await expect.poll(() => hostCalls('save')[0]?.args).toMatchObject({ name: 'Извещение.txt', bytes: 'AQI=' });
});

test.each([
  ['wallet_order_report_account', 'Все счета цифрового рубля (включая закрытые)', { accountType: 'all_account' }],
  [
    'wallet_order_report_balance',
    undefined,
    { walletId: person.walletId, reportingDate: expect.stringMatching(/^\d{4}-\d\d-\d\dT/) },
  ],
])('shows why ordering %s has failed, and lets the customer try again', async (type, choice, fields) => {
  const { bank, open, tap, sees, errors, enterCode, saved } = await start();
  await open(`petition/${type}`);
  if (choice) await touch(page.getByText(choice));
  for (const request of ['petition/save', 'cbr_pm/get_document/pre_sign', 'cbr_pm/get_document/save_signed']) {
    bank.failNext(path(request), { errors: [{ code: 'busy', message: `Повторите: ${request}` }] });
    await tap('Заказать');
    await expect.poll(errors).toEqual([`Повторите: ${request}`]);
  }
  await tap('Заказать');
  await enterCode();
  await sees('Документ формируется');
  expect(saved()).toEqual([expect.objectContaining({ type, ...fields })]);
});

test('an operation’s document can be ordered again after a failure, and appears on the operation’s page', async () => {
  const { bank, open, tap, sees, errors, enterCode, routes, saved } = await start();
  addPayment(bank, person.walletId, { type: 'wallet_by_phone_transfer', amount: -100, at: new Date() });
  const operationId = String(bank.state.petitions[0]?.fields.get('operationId'));
  await open(wallet);
  const showOperation = () => {
    const args = dictionary({ operation: { amount: -100, operationType: 'C2C', operationId } });
    const name = `petition/wallet_by_phone_transfer/history_view/${person.walletId}`;
    Injector.get(NavigatorKey).rootState.pushNamed(name, args);
  };
  showOperation();
  bank.failNext(path('cbr_pm/get_document/save_signed'), { status: 502 });
  await tap('Заказать распоряжение');
  await expect.poll(errors).toHaveLength(1);
  await tap('Заказать распоряжение');
  await enterCode();
  await sees('Документ формируется');
  const order = { type: 'wallet_order_report', linkedOperationId: operationId };
  expect(saved().slice(1)).toEqual([expect.objectContaining(order), expect.objectContaining(order)]);
  expect(routes()).toEqual(['summary', wallet, `petition/wallet_order_report/view/${person.walletId}`]);
  showOperation();
  await expect.element(heading('Справки')).toBeVisible();
  await sees('Распоряжение.pdf');
});

test.each<[string, KeyOwner, WalletStatus, string[]]>([
  ['a person', person, 'BLCK', ['Извещение', 'Справка о наличии', 'Справка о доступном']],
  ['a company', company, 'ACTV', ['Извещение', 'Справка о наличии']],
  ['a person who has closed the wallet', person, 'CLSD', ['Извещение', 'Справка о наличии']],
])('offers the right kinds of statements to %s', async (_, owner, status, names) => {
  const bank = new Bank();
  bank.blockWallet(owner.walletId, status);
  const { open } = await start(owner, bank);
  await open('cbr_pm/order_report_create');
  await expect.element(heading('Заказать новую')).toBeVisible();
  const rows = page.getByRole('listitem').elements();
  expect(rows.map(({ textContent }) => textContent)).toEqual(names.map((name) => expect.stringContaining(name)));
});
