// The server's end of the wallet's own TLS connection. It passes the requests of the SDK stand-in to the bank if the
// client has a certificate from the bank's authority.
import type { TlsReply, TlsRequest } from '~standin/sdk/sdk';
import { reject, SdkFailure, SdkStatus } from '~standin/sdk/status';
import type { Bank } from './bank';

/**
 * Pass the returned function to `createSdk` as the option `send`. A failed handshake and a broken connection become
 * errors of the SDK. With the bank's fault `lost: 'timeout'`, the whole call of the SDK fails, as if the host had ended
 * it.
 */
export const tlsGateway =
  (bank: Bank) =>
  async ({ url, method, headers, body, certificate }: TlsRequest): Promise<TlsReply> => {
    const { hasIssued } = await bank.state.authority();
    if (!bank.connect() || !(await hasIssued(certificate))) reject('handshakeFailed');
    const request = {
      method: method.toUpperCase(),
      url,
      headers: headers.map((line) => {
        const colon = line.indexOf(':');
        return { name: line.slice(0, colon), value: line.slice(colon + 1).trim() };
      }),
      body: body ?? undefined,
    };
    const reply = await bank.answer(request, true);
    if (reply.isCut) throw new SdkFailure(SdkStatus.connectionBroken);
    return {
      statusCode: reply.status,
      headers: [`HTTP/1.1 ${reply.status}`, ...reply.headers.map(({ name, value }) => `${name}: ${value}`)].join(
        '\r\n',
      ),
      response: new TextDecoder().decode(reply.body),
    };
  };
