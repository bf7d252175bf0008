// Simulates the host for a page in a browser that Node controls, with the stand-ins for the bank and the crypto SDK.
// For tests and measurements of the production build.
import type { Page } from 'playwright-core';
import type { Args, HostWire } from '~/host/host_port';
import { Bank } from '~standin/bank/bank';
import { seedWallet } from '~standin/bank/seed_wallet';
import { tlsGateway } from '~standin/bank/tls_gateway';
import { createSdk } from '~standin/sdk/sdk';
import { person } from '~standin/sdk/seed';
import { serveHttp } from './http_channel';
import { MemoryHost } from './memory_host';
import { serveSdk } from './sdk_channel';
import { serveSecureStorage } from './storage_channel';

declare const toHost: (data: string) => void;

/** Call this before the page is loaded. The returned `open` then opens a page of the module, as the bank's app does. */
export async function hostPage(page: Page) {
  const { walletId } = person;
  const wire: HostWire = {
    onmessage: null,
    postMessage: (text) =>
      void page
        .evaluate((data) => window.tolmoHost?.onmessage?.(new MessageEvent('message', { data })), text)
        .catch((error) => {
          // After the page has closed, nobody waits for the message.
          if (!page.isClosed()) throw error;
        }),
  };
  await page.exposeFunction('toHost', (data: string) => wire.onmessage?.(new MessageEvent('message', { data })));
  await page.addInitScript(() => {
    window.tolmoHost = { onmessage: null, postMessage: (text) => toHost(text) };
  });

  const bank = new Bank();
  const sdk = createSdk({ send: tlsGateway(bank) });
  const host = new MemoryHost(wire, { preferences: await seedWallet(bank, sdk, person) });
  serveHttp(host, bank.send);
  serveSdk(host, sdk);
  serveSecureStorage(host, new Map());
  host.on('trusted_certificates', () => []);
  const session = { sessionId: bank.login(bank.wallet(walletId).customer.id), endpoint: 'https://bank.example' };
  const call = (methodName: string, args: Args) =>
    host.call('wallet_channel', methodName, { methodName, ...session, ...args });
  const open = async (navigateUrl: string, args?: Args) => {
    await call('changeEndpoint', { baseUrl: session.endpoint });
    await call('navigateTo', { navigateUrl, args });
  };
  return { open, walletId, bank };
}
