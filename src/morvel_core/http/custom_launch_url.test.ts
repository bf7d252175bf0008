// Which links are opened outside the module, and what the caller learns about the result.
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from '~standin/bank/http';
import { startBankClient } from '~standin/host/http_bank_client';
import { customLaunchUrl } from './custom_launch_url';

test('opens web addresses and links to applications, but no scripts, intents or incomplete links', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { host, close } = startBankClient(() => page(404));
  onTestFinished(close);
  const opened: unknown[] = [];
  host.on('links', (_method, { url, mode }) => {
    if (mode === 'external') throw new Error('no such application');
    return opened.push(url) > 0;
  });
  const links = ['https://shop.example/?a=1', 'shop://paid/5', ' JavaScript:alert(1)', 'intent://a#Intent;end', 'shop'];
  expect(await Promise.all(links.map((link) => customLaunchUrl(link)))).toEqual([true, true, false, false, false]);
  expect(await customLaunchUrl('https://shop.example/', 'external')).toBe(false);
  expect(opened).toEqual(links.slice(0, 2));
  warn.mockRestore();
});
