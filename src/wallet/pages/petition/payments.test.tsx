// Whatever happens on the way, a payment is made once or not at all, and the customer knows which. Each case runs the
// whole module and ends with the bank's own count.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Fault } from '~standin/bank/bank';
import { startModule } from '~standin/driver/module';
import { person } from '~standin/sdk/seed';

beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
  // The clock and what the module does every so often; the rest runs in real time.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
});
afterEach(() => void vi.useRealTimers());

const code = 'wallet_by_phone_transfer';
const wallet = '40901810000000001001';
const path = (request: string) => `/fl-dc-core/petition/${request}`;
const done = 'Перевод выполнен';

/** A customer with 1000 rubles who is about to send 150.50 of them. */
async function start() {
  const module = await startModule({ owner: { ...person, password: undefined }, silence: 500 });
  const { bank, open, tap, fill, sees, sms, root } = module;
  const customer = {
    ...module,
    async fillIn() {
      await open(`petition/${code}`);
      await fill({ 'Получатель средств': '9004004004', Сумма: '150.5' });
    },
    /** To the page where the payment is confirmed, once it lets the customer do so. */
    async goOn(press = tap) {
      await press('Продолжить');
      await sees('Петрова Анна Сергеевна');
      await expect.element(page.getByRole('button', { name: 'Подтвердить' })).toHaveAttribute('aria-busy', 'false');
    },
    async enterCode(press = tap) {
      await expect.poll(() => document.activeElement?.getAttribute('autocomplete')).toBe('one-time-code');
      await userEvent.keyboard(sms.at(-1)?.code ?? '');
      await press('Подтвердить');
    },
    async confirm() {
      await tap('Подтвердить');
      await customer.enterCode();
    },
    /** Lets time pass until the text is there. */
    async waitsFor(text: string) {
      await expect
        .poll(() => {
          vi.advanceTimersByTime(3500);
          return root.textContent;
        })
        .toContain(text);
    },
    /** How many payments the bank has made, and what is left in kopecks. */
    count: () => [bank.signed(code).length, bank.balance(wallet)],
  };
  await customer.fillIn();
  return customer;
}
type Customer = Awaited<ReturnType<typeof start>>;

const faults: [Fault, seen: string | RegExp][] = [
  [{ errors: [{ code: 'limit', message: 'Превышен лимит' }] }, 'Превышен лимит'],
  [{ status: 502 }, 'Ошибка загрузки'],
  [{ status: 504, done: true }, 'Не удалось дождаться ответа'],
  [{ lost: 'half' }, 'Произошла ошибка'],
  [{ lost: 'whole', done: false }, 'Не удалось дождаться ответа'],
];

test.each([
  ['save', 0],
  ['getPossibility', 0],
  ['fraudCheck', 0],
  ['sendPossibility', 0],
  ['info', 0],
  ['walletSignModel', 0],
  ['fraudCheck', 1],
])('whatever goes wrong with "%s", the customer reads it and can pay', async (request, passes) => {
  const { bank, tap, sees, goOn, confirm, count } = await start();
  for (const [fault, seen] of faults) {
    const before = bank.requests(path(request)).length;
    for (let i = 0; i < passes; i++) bank.failNext(path(request), {});
    bank.failNext(path(request), fault);
    await tap('Продолжить');
    await expect.poll(() => bank.requests(path(request)).length).toBe(before + passes + 1);
    await sees(seen);
  }
  expect(count()).toEqual([0, 1_000_00]);
  await goOn();
  await confirm();
  await sees(done);
  expect(count()).toEqual([1, 849_50]);
});

const blocked = 'Счет цифрового рубля заблокирован';
const limit: Fault = { errors: [{ code: 'limit', message: 'Превышен лимит' }] };

test.each<[string, (customer: Customer) => Promise<unknown>, seen: string, count: [number, number]]>([
  [
    'every button is tapped twice',
    async ({ doubleTap, goOn, enterCode }) => {
      await goOn(doubleTap);
      await doubleTap('Подтвердить');
      await enterCode(doubleTap);
    },
    done,
    [1, 849_50],
  ],
  [
    'the customer stands by a suspicious operation',
    async ({ bank, tap, sees, goOn, confirm }) => {
      bank.scriptFraud('SUSPECT');
      await tap('Продолжить');
      await sees('Продолжить подозрительную операцию?');
      await goOn();
      await confirm();
    },
    done,
    [1, 849_50],
  ],
  [
    'the customer doesn’t stand by it',
    async ({ bank, tap }) => {
      bank.scriptFraud('SUSPECT');
      await tap('Продолжить');
      await tap('Отменить');
    },
    'Операция отклонена',
    [0, 1_000_00],
  ],
  [
    'the operation turns out to be suspicious only before the confirmation',
    async ({ bank, tap }) => {
      bank.scriptFraud('GOOD', 'SUSPECT');
      await tap('Продолжить');
    },
    'Операция отклонена',
    [0, 1_000_00],
  ],
  [
    'the wallet is blocked before the payment is saved',
    async ({ bank, tap }) => {
      bank.blockWallet(person.walletId);
      await tap('Продолжить');
    },
    blocked,
    [0, 1_000_00],
  ],
  [
    'the wallet is blocked before the code is sent',
    async ({ bank, tap, goOn }) => {
      await goOn();
      bank.blockWallet(person.walletId);
      await tap('Подтвердить');
    },
    blocked,
    [0, 1_000_00],
  ],
  [
    'the wallet is blocked before the code is entered',
    async ({ bank, tap, goOn, enterCode }) => {
      await goOn();
      await tap('Подтвердить');
      await expect.poll(() => bank.requests(path('pre_sign')).length).toBe(1);
      bank.blockWallet(person.walletId);
      await enterCode();
    },
    blocked,
    [0, 1_000_00],
  ],
  [
    'the bank refuses to send a code, and then to sign',
    async ({ bank, tap, sees, goOn, confirm }) => {
      await goOn();
      bank.failNext(path('pre_sign'), limit);
      await tap('Подтвердить');
      await sees('Превышен лимит');
      await goOn();
      bank.failNext(path('sign'), limit);
      await confirm();
    },
    'Превышен лимит',
    [0, 1_000_00],
  ],
  [
    'the reply to the signature is lost, and the details of the result too',
    async ({ bank, goOn, confirm, waitsFor }) => {
      await goOn();
      bank.failNext(path('sign'), { lost: 'half' });
      await confirm();
      bank.failNext(path('info'), { lost: 'half' });
      await waitsFor('Операция проверяется');
    },
    done,
    [1, 849_50],
  ],
])('%s', async (_, act, seen, count) => {
  const customer = await start();
  await act(customer);
  await customer.waitsFor(seen);
  await customer.sees(seen);
  expect(customer.count()).toEqual(count);
});

test('back at every step leaves nothing under way, and the payment can be made after that', async () => {
  const { bank, back, tap, routes, fillIn, goOn, confirm, sees, count } = await start();
  const edit = `petition/${code}`;
  for (const [request, passes, left] of [
    ['save', 0, 'summary'],
    ['getPossibility', 0, 'summary'],
    ['fraudCheck', 0, 'summary'],
    ['sendPossibility', 0, 'summary'],
    ['info', 0, edit],
    ['walletSignModel', 0, edit],
    ['fraudCheck', 1, edit],
  ] as const) {
    const before = bank.requests(path(request)).length;
    for (let i = 0; i < passes; i++) bank.failNext(path(request), {});
    bank.failNext(path(request), { late: 100 });
    await tap('Продолжить');
    await expect.poll(() => bank.requests(path(request)).length).toBe(before + passes + 1);
    await back();
    // Long enough for the reply to come, and for what would follow.
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(routes().at(-1), request).toBe(left);
    if (left === 'summary') await fillIn();
  }
  await goOn();
  await tap('Подтвердить');
  await sees('Введите код подтверждения');
  await back();
  expect(count()).toEqual([0, 1_000_00]);
  await confirm();
  await sees(done);
  expect(count()).toEqual([1, 849_50]);
  await back();
  expect(routes()).toEqual(['summary']);
});
