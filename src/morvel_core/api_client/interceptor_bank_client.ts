// The client for the bank's server: tells it about the device, and turns each reply into a value, an event or a list of
// errors that a page can show.
import { concatMap, defer, EMPTY, type Observable, of, tap, throwError } from 'rxjs';
import * as v from 'valibot';
import { record } from '~/host/host_port';
import { isOn } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';
import type { DownloadDto, DownloadOptions, HttpHeader, HttpMethod, RequestOptions } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { logFailure } from '~/toolkit/log_failure';
import { deviceType } from '../http/device_type';
import type { Login } from '../session/login';
import { type Session, SessionService } from '../session/session_service';
import { DioClient, DownloadError } from './dio_client';

export const logoutPath = '/json/auth/logout';

/** For a server of its own; without one, that of the session. */
export class InterceptorBankClient extends DioClient {
  private baseUrlGetter: (() => string) | undefined;

  /** Asked anew for each request. While it gives an empty text, requests fail as without a connection. */
  setBaseUrl(getter: () => string): void {
    this.baseUrlGetter = getter;
  }

  protected override serverOf(session: Session | undefined): string {
    return this.baseUrlGetter?.() ?? session?.login.server ?? '';
  }

  /** A header for all requests goes here. */
  protected override commonHeaders(
    _session: Session | undefined,
  ): readonly HttpHeader[] | Promise<readonly HttpHeader[]> {
    return [
      { name: 'deviceType', value: deviceType },
      { name: 'adaptive', value: 'true' },
    ];
  }

  /**
   * Gives the reply's body, `{ location }` of a redirect, or nothing when the session is lost. Fails with a
   * `ServerErrorList`, or with a `SocketError` when the connection broke.
   */
  override send(method: HttpMethod, path: string, options: RequestOptions = {}): Observable<unknown> {
    return defer(() => {
      const { session = this.session } = options;
      const used = session?.login;
      const sent = { contentType: 'application/json', ...options, session };
      return this.exchange(method, path, sent).pipe(
        concatMap(({ statusCode, response }) => {
          if (statusCode === 200 || statusCode === 302) return of(response);
          if (statusCode === 401)
            return path === logoutPath ? EMPTY : this.signedOut(session, used, sent, method, path);
          if (statusCode === 502) Injector.get(EventService).next('serverStopped', { url: path });
          return throwError(() => mapError(statusCode, response));
        }),
      );
    });
  }

  /**
   * The server doesn't know the login, and has done nothing. Where the same customer has a fresh one, the request goes out
   * once more with that; a session that is the current one ends.
   */
  private signedOut(
    session: Session | undefined,
    used: Login | undefined,
    options: RequestOptions,
    method: HttpMethod,
    path: string,
  ): Observable<unknown> {
    const sessions = Injector.find(SessionService);
    if (!sessions || !session || !used) return EMPTY;
    return defer(() => sessions.isRenewed(session, used)).pipe(
      concatMap((isRenewed) => {
        if (isRenewed) return this.send(method, path, options);
        if (session === sessions.newest && !session.isOver) Injector.get(EventService).next('logout', { '401': true });
        return EMPTY;
      }),
    );
  }

  override download(path: string, options?: DownloadOptions): Observable<DownloadDto> {
    const isKept = isOn('ovant.do.not.replace.download.method');
    return super.download(isKept ? path : path.replace(/^\/json/, '/download'), options).pipe(
      tap({
        error: (error) => {
          if (!(error instanceof DownloadError)) return;
          const { response } = error.reply;
          logFailure('DOWNLOAD process with errors', Array.isArray(response) ? response : record(response).errors);
        },
      }),
    );
  }
}

/** The application's one client for the bank's server. */
export class HttpBankService extends InterceptorBankClient {}

/** The server writes null for what an error lacks. */
const none = () => undefined;
const serverErrors = v.array(
  v.object({
    code: v.string(),
    field: v.nullish(v.string(), none),
    message: v.nullish(v.string(), none),
    args: v.nullish(v.array(v.unknown()), none),
  }),
);

function mapError(statusCode: number, body: unknown): ServerErrorList {
  if (statusCode === 418) return oneError('no_internet_connection', 'Отсутствует подключение к сети Интернет');
  if (Array.isArray(body)) {
    return new ServerErrorList(...v.parse(serverErrors, body).map((error) => new FormError(error)));
  }
  if (statusCode === 504) return oneError('gateway_timeout', 'Не удалось дождаться ответа');
  // Mostly the page of a proxy in front of the server.
  return oneError('nginx', 'Ошибка загрузки');
}

function oneError(code: string, message: string): ServerErrorList {
  return new ServerErrorList(new FormError({ code, message }));
}
