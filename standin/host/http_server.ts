// Makes the module's requests from Node, like the host on a phone. For the development server and for tests.
import { X509Certificate } from 'node:crypto';
import http, { type IncomingMessage, type ServerResponse } from 'node:http';
import https from 'node:https';
import { buffer, text } from 'node:stream/consumers';
import { rootCertificates } from 'node:tls';
import { HostError } from '~/host/host_port';
import { answerHttp, type HttpHandler } from './http_channel';

/** Returns a handler that makes requests. A request fails after `timeout` milliseconds without any data. */
export function sendRequest(timeout = 60_000): HttpHandler {
  return ({ method, url, headers, body, trustedCertificates }, signal) =>
    new Promise((resolve, reject) => {
      const isSecure = url.startsWith('https:');
      const request = (isSecure ? https : http).request(url, {
        method,
        // Don't reuse a connection: it may be closed already, and no request may be sent twice.
        agent: false,
        timeout,
        signal,
        ...(isSecure && { ca: [...rootCertificates, ...trustedCertificates.filter(isReadable)] }),
      });
      for (const { name, value } of headers) request.setHeader(name, value);
      // Node doesn't set this header for a GET request with a body.
      if (body) request.setHeader('content-length', Buffer.byteLength(body));

      let failure = 'socket';
      request.on('socket', (socket) => {
        if (!isSecure) return;
        socket.once('connect', () => {
          failure = 'handshake';
        });
        socket.once('secureConnect', () => {
          failure = 'socket';
        });
      });
      const fail = (error: Error) => reject(error instanceof HostError ? error : new HostError(failure, error.message));
      request.on('timeout', () => request.destroy(new HostError('timeout', 'The server did not reply in time')));
      request.on('error', fail);
      request.on('response', (response) => {
        const { statusCode: status = 0, headersDistinct } = response;
        const received = Object.entries(headersDistinct).flatMap(([name, values = []]) =>
          values.map((value) => ({ name, value })),
        );
        buffer(response).then((bytes) => resolve({ status, headers: received, body: bytes }), fail);
      });
      request.end(body);
    });
}

function isReadable(certificate: string): boolean {
  try {
    return Boolean(new X509Certificate(certificate));
  } catch {
    return false;
  }
}

/**
 * Makes the requests that `relayHttp` passes on. Only the development server's own pages may use this, because any
 * other site could otherwise send requests to any server.
 */
export function httpEndpoint(handler = sendRequest()) {
  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const { origin, host } = request.headers;
    if (request.method !== 'POST' || origin?.replace(/^https?:\/\//, '') !== host) {
      response.writeHead(403).end();
      return;
    }
    const controller = new AbortController();
    response.on('close', () => controller.abort());
    let reply: object;
    try {
      reply = { result: await answerHttp(handler, JSON.parse(await text(request)), controller.signal) };
    } catch (error) {
      const code = error instanceof HostError ? error.code : 'failed';
      reply = { error: { code, message: error instanceof Error ? error.message : '' } };
    }
    response.setHeader('content-type', 'application/json').end(JSON.stringify(reply));
  };
}
