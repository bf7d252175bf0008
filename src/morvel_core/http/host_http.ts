// HTTP requests that the host sends for the module, over the port's channel "http". The web view's own requests aren't
// enough: they can neither set nor read cookies, they hide redirects, and they can't reach other origins.
import { Observable } from 'rxjs';
import * as v from 'valibot';
import { fromBase64, toBase64 } from '~/host/bytes';
import { HostError, type HostPort } from '~/host/host_port';
import type { HttpHeader, HttpMethod } from '~/ravel_app/http/api_client';

export type HttpRequest = {
  readonly method: HttpMethod;
  readonly url: string;
  readonly headers: readonly HttpHeader[];
  readonly body?: string | Uint8Array | undefined;
  /** The certificate authorities that this request trusts in addition to those of the phone, as PEM texts. */
  readonly trustedCertificates: readonly string[];
};

export type HttpReply = {
  readonly status: number;
  readonly headers: readonly HttpHeader[];
  readonly body: Uint8Array;
};

/** The number of bytes transferred so far. `total` is missing when the server doesn't send the length. */
export type HttpProgress = { readonly bytes: number; readonly total?: number | undefined };
export type ProgressReport = { readonly of: 'request' | 'reply'; readonly listener: (progress: HttpProgress) => void };

/** An empty reply. Its status means that the host's answer can't be read. */
export const noReply: HttpReply = { status: 106, headers: [], body: new Uint8Array() };

const replySchema = v.object({
  status: v.pipe(v.number(), v.integer()),
  headers: v.array(v.object({ name: v.string(), value: v.string() })),
  body: v.pipe(v.string(), v.transform(fromBase64)),
});
const progressSchema = v.object({ request: v.number(), bytes: v.number(), total: v.optional(v.number()) });

/**
 * Sends requests through the host, and receives the host's progress reports. Create only one instance, because a second
 * one would take over the progress reports of the first.
 */
export class HostHttp {
  private readonly listeners = new Map<number, (progress: HttpProgress) => void>();
  private lastId = 0;

  constructor(private readonly port: HostPort) {
    port.handle('http', (method, args) => {
      if (method !== 'progress') throw new HostError('unknown_method', 'The module knows "progress" on this channel');
      const { request, ...progress } = v.parse(progressSchema, args);
      this.listeners.get(request)?.(progress);
    });
  }

  /**
   * Sends the request once for each subscriber, and emits the reply whatever its status. Fails with a `HostError`, for
   * example with the code "handshake", "socket" or "timeout". Unsubscribing cancels the request.
   */
  send({ body, ...request }: HttpRequest, report?: ProgressReport): Observable<HttpReply> {
    return new Observable((subscriber) => {
      const id = ++this.lastId;
      let isOpen = true;
      if (report) this.listeners.set(id, report.listener);
      this.port
        .call('http', 'request', { ...request, request: id, body: encode(body), progress: report?.of })
        .finally(() => {
          isOpen = false;
        })
        .then(read)
        .then(
          (reply) => {
            subscriber.next(reply);
            subscriber.complete();
          },
          (error) => subscriber.error(error),
        );
      return () => {
        this.listeners.delete(id);
        // Ignore a failed `cancel`, because nobody waits for this request any more.
        if (isOpen) this.port.call('http', 'cancel', { request: id }).catch(() => {});
      };
    });
  }
}

function encode(body: HttpRequest['body']): string | undefined {
  return body && toBase64(typeof body === 'string' ? new TextEncoder().encode(body) : body);
}

function read(result: unknown): HttpReply {
  const { success, output } = v.safeParse(replySchema, result);
  if (success) return output;
  console.warn("The host's reply to an HTTP request doesn't have the form in docs/host.md");
  return noReply;
}
