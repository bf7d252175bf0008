// Interceptors see and can change every request and reply of an HTTP client. One of them, `HttpLog`, writes a log for
// engineers.
import { type Observable, tap } from 'rxjs';
import type { HttpReply, HttpRequest } from './host_http';

export type Send = (request: HttpRequest) => Observable<HttpReply>;

/** Provide interceptors to the injector with `multi`. The first one in the list is the outermost. */
export abstract class Interceptor {
  abstract intercept(request: HttpRequest, next: Send): Observable<HttpReply>;
}

const secretHeader = /cookie|token|auth|hash/i;
const secretField = /^(sms|otp|confirm\w*)?code$|^pin$|pass|otp|sign|secret|token|session/i;

export class HttpLog extends Interceptor {
  intercept(request: HttpRequest, next: Send): Observable<HttpReply> {
    // Leave out the query, because it may contain a login code.
    const exchange = `${request.method} ${request.url.split('?')[0]}`;
    console.info(`${exchange} >>>\n${describe(request)}`);
    return next(request).pipe(
      tap({
        next: (reply) => console.info(`${exchange} <<< ${reply.status}\n${describe(reply)}`),
        error: (error) => console.info(`${exchange} <<< ${error}`),
      }),
    );
  }
}

function describe({ headers, body }: HttpRequest | HttpReply): string {
  const lines = headers.map(({ name, value }) => `${name}: ${secretHeader.test(name) ? '***' : value}`);
  return [...lines, describeBody(body instanceof Uint8Array ? new TextDecoder().decode(body) : body)].join('\n');
}

function describeBody(text: string | undefined): string {
  if (!text) return '';
  try {
    return JSON.stringify(JSON.parse(text), (name, value) => (secretField.test(name) ? '***' : value));
  } catch {
    return `${text.length} characters`;
  }
}
