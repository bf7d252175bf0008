// Serves the bank stand-in over HTTPS in Node. Its simulated connection faults become real connection errors.
import 'reflect-metadata';
import { createServer } from 'node:https';
import { type AddressInfo, createServer as createFront } from 'node:net';
import { buffer } from 'node:stream/consumers';
import * as x509 from '@peculiar/x509';
import { ecdsa, keyPair, newKey } from '~standin/sdk/keys';
import type { Bank } from './bank';

export interface BankServer {
  /** "https://localhost:…" */
  url: string;
  /** A self-signed certificate in PEM format, which the client must trust. */
  certificate: string;
  /** Also closes open connections. */
  close(): Promise<void>;
}

/** The TLS alert "handshake failure", which ends the connection. */
const handshakeFailure = Buffer.from([21, 3, 3, 0, 2, 2, 40]);

export async function serveBank(bank: Bank, port = 0): Promise<BankServer> {
  const { certificate, key } = await ownCertificate();
  const server = createServer({ cert: certificate, key }, async (request, response) => {
    const { method = 'GET', url = '/' } = request;
    const headers = Object.entries(request.headers).map(([name, value]) => ({ name, value: String(value) }));
    try {
      const { isCut, ...reply } = await bank.answer({ method, url, headers, body: await buffer(request) });
      response.writeHead(
        reply.status,
        reply.headers.flatMap(({ name, value }) => [name, value]),
      );
      if (isCut) response.write(reply.body.subarray(0, reply.body.length / 2), () => response.destroy());
      else response.end(reply.body);
    } catch (error) {
      console.error(error);
      response.destroy();
    }
  });
  // This plain TCP server gets all connections first, because a connection can be refused only before the HTTPS server
  // starts its TLS handshake.
  const front = createFront((socket) => {
    if (bank.connect()) server.emit('connection', socket);
    else socket.once('data', () => socket.end(handshakeFailure)).on('error', () => {});
  });
  await new Promise<void>((resolve, reject) => {
    front.once('error', reject).listen(port, 'localhost', resolve);
  });
  return {
    url: `https://localhost:${(front.address() as AddressInfo).port}`,
    certificate,
    close: () =>
      new Promise((resolve) => {
        front.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

async function ownCertificate(): Promise<{ certificate: string; key: string }> {
  const keys = await keyPair(await newKey());
  const certificate = await x509.X509CertificateGenerator.createSelfSigned({
    name: 'CN=localhost',
    keys,
    signingAlgorithm: ecdsa,
    notAfter: new Date(Date.now() + 365 * 24 * 3600 * 1000),
    extensions: [new x509.SubjectAlternativeNameExtension([{ type: 'dns', value: 'localhost' }])],
  });
  const key = await crypto.subtle.exportKey('pkcs8', keys.privateKey);
  return { certificate: certificate.toString('pem'), key: x509.PemConverter.encode(key, 'PRIVATE KEY') };
}
