// The development server's part of the stand-ins: the bank, the crypto SDK, and everything that the host does outside a
// page.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import * as v from 'valibot';
import type { ViteDevServer } from 'vite';
import { Bank } from './bank/bank';
import { seedHistory } from './bank/seed_history';
import { seedWallet } from './bank/seed_wallet';
import { serveBank } from './bank/serve';
import { tlsGateway } from './bank/tls_gateway';
import { owners } from './bank_app/owners';
import { httpEndpoint, sendRequest } from './host/http_server';
import { answerSdk } from './host/sdk_channel';
import { createSdk } from './sdk/sdk';

/** Milliseconds until an SMS arrives on the phone. */
const smsDelay = 1500;

const sdkCall = v.object({ method: v.string(), args: v.record(v.string(), v.unknown()) });

export default async function attach({ middlewares, ws }: ViteDevServer): Promise<void> {
  const bank = new Bank({ sendSms: (sms) => setTimeout(() => ws.send('sms', sms), smsDelay) });
  const sdk = createSdk({ send: tlsGateway(bank) });
  const people = new Map<string | undefined, { customerId: number; preferences: unknown[] }>();
  for (const [owner, { customerId, key }] of Object.entries(owners)) {
    if (key) seedHistory(bank, key.walletId);
    const preferences = key ? await seedWallet(bank, sdk, key, { isRevoked: owner === 'revoked' }) : [];
    people.set(`/${owner}`, { customerId, preferences });
  }
  const ownerOf = ({ url }: IncomingMessage) => {
    const owner = people.get(url);
    if (!owner) throw new Error(`There is no customer ${url}`);
    return owner;
  };
  const { url, certificate } = await serveBank(bank);
  const send = sendRequest();

  middlewares.use(
    '/host/http',
    httpEndpoint((call, signal) =>
      send({ ...call, trustedCertificates: [...call.trustedCertificates, certificate] }, signal),
    ),
  );
  middlewares.use('/host/cbrpm', async (request: IncomingMessage, response: ServerResponse) => {
    const { method, args } = v.parse(sdkCall, JSON.parse(await text(request)));
    response.end(JSON.stringify(await answerSdk(sdk, method, args)));
  });

  // The bank's own app signs the customer in. The module only gets the session.
  middlewares.use('/host/login', (request: IncomingMessage, response: ServerResponse) => {
    const { customerId, preferences } = ownerOf(request);
    response.end(JSON.stringify({ sessionId: bank.login(customerId), endpoint: url, preferences }));
  });
  middlewares.use('/host/phone', async (request: IncomingMessage, response: ServerResponse) => {
    ownerOf(request).preferences = v.parse(v.array(v.unknown()), JSON.parse(await text(request)));
    response.end();
  });
  middlewares.use('/host/accounts', (request: IncomingMessage, response: ServerResponse) => {
    response.end(JSON.stringify(bank.accountsOf(ownerOf(request).customerId)));
  });
  // Issues all pending certificates, as the bank's staff would do by hand.
  middlewares.use('/host/certificates', (_request: IncomingMessage, response: ServerResponse) => {
    for (const order of bank.state.certificateOrders) order.script = {};
    response.end();
  });
}
