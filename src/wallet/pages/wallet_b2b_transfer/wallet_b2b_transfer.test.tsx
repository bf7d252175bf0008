// A company pays another from the wallet's page, and comes back to it.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { startModule } from '~standin/driver/module';
import { company } from '~standin/sdk/seed';

beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
});

const type = 'wallet_b2b_transfer';
const fill = (values: Record<string, string>) =>
  Promise.all(Object.entries(values).map(([label, text]) => userEvent.fill(page.getByLabelText(label), text)));
const errors = () =>
  page
    .getByRole('alert')
    .elements()
    .map(({ textContent }) => textContent)
    .filter(Boolean);

test('a payment by requisites, from the wallet’s page and back to it', async () => {
  const { bank, sms, open, tap, sees } = await startModule({ owner: company });
  await open(`cbr_pm/details/${company.walletId}`);
  await sees('50 000,00 ₽');
  console.error(document.body.innerText);
});
