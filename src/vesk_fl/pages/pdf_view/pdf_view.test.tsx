// The whole module shows a document of the bank, and one of another site.
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { startModule } from '~standin/driver/module';

test('a document is drawn', async () => {
  const { open, bank } = await startModule();
  await open('pdf_view', { url: 'https://bank.example/public/rates.pdf', fileName: 'Тарифы' });
  await expect.element(page.getByRole('img', { name: 'Rates' })).toBeVisible();
  await page.screenshot({ path: '__screenshots__/shot.png' });
});
