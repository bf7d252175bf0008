// The client for the bank's server: tells it about the device, and turns each reply into a value, an event or a list of
// errors that a page can show.
import { concatMap, EMPTY, type Observable, of, tap, throwError } from 'rxjs';
import * as v from 'valibot';
import { record } from '~/host/host_port';
import { isOn } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';
import type {
  DownloadDto,
  DownloadOptions,
  HttpMethod,
  HttpResponse,
  RequestOptions,
} from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { deviceType } from '../http/device_type';
import { originOf } from '../http/server_address';
import { DioClient, DownloadError } from './dio_client';

export const logoutPath = '/json/auth/logout';

export class InterceptorBankClient extends DioClient {
  private baseUrlGetter = () => '';

  override get baseUrl(): string {
    return this.baseUrlGetter();
  }

  /** Asked anew for each request. While it gives an empty text, requests fail as without a connection. */
  setBaseUrl(getter: () => string): void {
    this.baseUrlGetter = getter;
  }

  /**
   * Gives the reply's body, `{ location }` of a redirect, or nothing when the session is lost. Fails with a
   * `ServerErrorList`, or with a `SocketError` when the connection broke. The caller's headers aren't sent.
   */
  override send(method: HttpMethod, path: string, options: RequestOptions = {}): Observable<unknown> {
    const { body, contentType = 'application/json' } = options;
    const headers = [
      { name: 'deviceType', value: deviceType },
      { name: 'adaptive', value: 'true' },
    ];
    return this.exchange(method, path, { body, contentType, headers }).pipe(
      concatMap((response) => this.mapResponse(response, path)),
    );
  }

  /** What `send` makes of a reply, also for clients that got theirs in another way. */
  mapResponse({ statusCode, cookies = [], response }: HttpResponse, path: string): Observable<unknown> {
    this.setCookies(cookies, originOf(this.baseUrl));
    if (statusCode === 200 || statusCode === 302) return of(response);
    const events = Injector.get(EventService);
    if (statusCode === 401) {
      // The event leads to a logout, which a lost session answers in the same way.
      if (path !== logoutPath) events.next('logout', { '401': true });
      return EMPTY;
    }
    if (statusCode === 502) events.next('serverStopped', { url: path });
    return throwError(() => mapError(statusCode, response));
  }

  override download(path: string, options?: DownloadOptions): Observable<DownloadDto> {
    const isKept = isOn('ovant.do.not.replace.download.method');
    return super.download(isKept ? path : path.replace(/^\/json/, '/download'), options).pipe(
      tap({
        error: (error) => {
          if (!(error instanceof DownloadError)) return;
          const { response } = error.reply;
          const errors = JSON.stringify(Array.isArray(response) ? response : record(response).errors);
          console.warn(`----- DOWNLOAD ${options?.fileName} process with errors: ${errors} -----`);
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
