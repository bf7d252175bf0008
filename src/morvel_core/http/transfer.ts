// One exchange with a server, through the interceptors, with its failures told as the clients need them.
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
 * Gives the reply whatever its status: 418 also when there was no safe way to the server, 504 also when it was silent
 * for too long. Fails with a `SocketError` when the connection broke; whether the server has done its work is unknown
 * then.
 */
export function transfer(request: HttpRequest, carry: Send): Observable<HttpReply> {
  if (!isSafeServer(request.url)) {
    console.warn('Nothing is sent before the host has named a server, with an https address');
    return of({ ...noReply, status: 418 });
  }
  // The log is innermost, so that it shows what is really sent.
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
