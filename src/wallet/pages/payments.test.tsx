// Opens the form and the history pages of every kind of payment in the table `payments`. The test fails if a page lacks
// a text.
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { petitionTypes } from '~standin/bank/petition_types';
import { addPayment } from '~standin/bank/seed_history';
import { startModule } from '~standin/driver/module';
import { touch } from '~standin/driver/tapping';
import { company, person } from '~standin/sdk/seed';
import { payments } from './payments';

/** The form of a payment to a merchant needs a QR code. All other forms ignore this argument. */
const args = { uri: 'https://qr.example/AS10000000000002' };

test.each(Object.entries(payments))('the link, the form and the history pages of %s work', async (code, kind) => {
  const { action, routes } = kind;
  const owner = action && action.allowedType === 'corporate' ? company : person;
  const module = await startModule({ owner: { ...owner, password: undefined } });
  const { bank, open, tap, back, errors } = module;
  for (const amount of [-1, 2]) addPayment(bank, owner.walletId, { type: code, amount, at: new Date() });
  await open(`cbr_pm/details/${owner.walletId}`);
  if (action) await expect.element(page.getByRole('button', { name: action.text, exact: true })).toBeVisible();

  if (routes.children.some(({ path }) => path === '')) {
    await open(`petition/${code}`, args);
    const button = page.getByRole('button', { name: 'Продолжить' });
    await expect.element(button).toHaveAttribute('aria-busy', 'false');
    await tap('Продолжить');
    await expect.poll(errors).not.toEqual([]);
    await back();
  }

  await touch(page.getByRole('tab', { name: 'История' }));
  for (const amount of ['-1,00', /[^-]2,00/]) {
    await touch(page.getByRole('tabpanel').getByRole('button', { name: amount }));
    await expect.poll(() => module.routes().at(-1)).toBe(`petition/${code}/history_view/${owner.walletId}`);
    await back();
  }
});

test('the bank stand-in knows the same kinds of payment as the table `payments`', () => {
  const paymentTypes = Object.entries(petitionTypes).filter(([, { operationType }]) => operationType);
  expect(paymentTypes.map(([code]) => code).toSorted()).toEqual(Object.keys(payments).toSorted());
  for (const [code, { operationType }] of paymentTypes) {
    expect(Object.keys(payments[code]?.operations ?? {}), code).toContain(operationType);
  }
});
