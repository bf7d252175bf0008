// With large text on a small phone, nothing that matters for a payment may be cut off.
import { afterEach, beforeEach, expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { startModule } from '~standin/driver/module';
import { touch } from '~standin/driver/tapping';
import { person } from '~standin/sdk/seed';

const screen = { width: 0, height: 0, deviceScaleFactor: 0 };

beforeEach(async () => {
  await page.viewport(320, 568);
  // The browser applies `text-size-adjust` only on phones.
  await cdp().send('Emulation.setDeviceMetricsOverride', { ...screen, mobile: true });
  document.documentElement.style.setProperty('text-size-adjust', '200%');
});

afterEach(async () => {
  document.documentElement.style.removeProperty('text-size-adjust');
  await cdp().send('Emulation.clearDeviceMetricsOverride');
  await page.viewport(390, 844);
});

/** Whether the text is on one line, and no element around it cuts off its left or right end. */
function isFullyVisible(text: string): boolean {
  const element = page.getByText(text).last().element();
  const range = document.createRange();
  range.selectNodeContents(element);
  const lines = [...range.getClientRects()];
  const { left, right } = range.getBoundingClientRect();
  for (let box: Element | null = element; box; box = box.parentElement) {
    const edges = box.getBoundingClientRect();
    const clips = getComputedStyle(box).overflowX !== 'visible' || box === document.documentElement;
    if (clips && (left < edges.left - 1 || right > edges.right + 1)) return false;
  }
  return Math.max(...lines.map(({ top }) => top)) < Math.min(...lines.map(({ bottom }) => bottom));
}

test('with large text, shows amounts, the last digits of accounts and the period of a statement in full', async () => {
  const { open, sees } = await startModule({ owner: { ...person, password: undefined } });
  await open(`cbr_pm/details/${person.walletId}`);
  await touch(page.getByRole('tab', { name: 'Автопереводы' }));
  await sees('1 500,50');
  expect(isFullyVisible('1 500,50')).toBe(true);

  await open('petition/wallet_sell');
  await touch(page.getByRole('combobox', { name: 'Счет зачисления' }));
  await sees('*4567');
  expect(isFullyVisible('*4567')).toBe(true);

  await open('petition/wallet_order_notice');
  await expect.poll(() => page.getByLabelText('Дата от - до').elements()).toHaveLength(1);
  const period = page.getByLabelText('Дата от - до').element();
  expect(period.scrollWidth).toBeLessThanOrEqual(period.clientWidth);
  expect(period.scrollHeight).toBeLessThanOrEqual(period.clientHeight);
});

test('with large text, shows the whole amount above the button that confirms the payment', async () => {
  const { open, fill, tap, sees } = await startModule({ owner: { ...person, password: undefined } });
  await open('petition/wallet_by_phone_transfer');
  await fill({ 'Получатель средств': '+79004004004', Сумма: '10' });
  await tap('Продолжить');
  await sees('10,00');
  const button = page.getByRole('button', { name: 'Подтвердить' });
  const amount = page.getByText('10,00').last().element().getBoundingClientRect();
  expect(amount.top).toBeGreaterThan(0);
  expect(amount.bottom).toBeLessThan(button.element().getBoundingClientRect().top);
});
