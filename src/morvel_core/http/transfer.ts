// Sends one request through the interceptors and maps failures to what the HTTP clients expect.
import { catchError, defer, type Observable, of, throwError } from 'rxjs';
import { HostError } from '~/host/host_port';
import { isOn } from '~/ravel_app/config/config';
import { SocketError } from '~/ravel_app/http/socket_error';
import { Injector } from '~/ravel_app/injector/injector';
import { logFailure } from '~/toolkit/log_failure';
import { type HttpReply, type HttpRequest, noReply } from './host_http';
import { HttpLog, Interceptor, type Send } from './interceptor';
import { isSafeServer, originOf } from './server_address';

/**
 * Emits the reply whatever its status. Status 418 also means that no secure connection to the server was possible, and
 * 504 that the server didn't answer in time. Fails with a `SocketError` if there was no connection or it broke: the
 * server may or may not have carried out the request.
 */
export function transfer(request: HttpRequest, carry: Send): Observable<HttpReply> {
  if (!isSafeServer(request.url)) {
    console.warn('A request was not sent, because the host has not set a server with an https address');
    return of({ ...noReply, status: 418 });
  }
  // The log is the innermost interceptor, so that it shows what is really sent.
  const isLogged = import.meta.env.DEV && (isOn('http.debug') || isOn('tls_debug_enabled'));
  const interceptors = [...Injector.getAll(Interceptor), ...(isLogged ? [new HttpLog()] : [])];
  const send = interceptors.reduceRight<Send>(
    (next, interceptor) => (passed) => interceptor.intercept(passed, next),
    carry,
  );
  return defer(() => send(request)).pipe(
    catchError((error) => {
      const code = error instanceof HostError ? error.code : '';
      const server = originOf(request.url);
      logFailure(`${request.method} to ${server} failed`, error);
      if (code === 'handshake') return of({ ...noReply, status: 418 });
      if (code === 'timeout') return of({ ...noReply, status: 504 });
      return throwError(() => (code === 'socket' ? new SocketError(error.message, server) : error));
    }),
  );
}
