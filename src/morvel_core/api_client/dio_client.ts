// The base of the module's HTTP clients: turns each request into an exchange with the server, and keeps the cookies.
import { concatMap, defer, map, Observable, of, tap } from 'rxjs';
import type {
  DownloadDto,
  DownloadOptions,
  FileUploadState,
  HttpHeader,
  HttpMethod,
  HttpResponse,
  RequestOptions,
} from '~/ravel_app/http/api_client';
import { getFileNameByDisposition } from '../http/file_name';
import type { HttpProgress, HttpReply, HttpRequest, ProgressReport } from '../http/host_http';
import { saveFile } from '../http/save_file';
import { originOf } from '../http/server_address';
import { transfer } from '../http/transfer';
import { CookiesHttpClient, parseCookie } from './cookies_http_client';
import { multipart, readUpload } from './multipart';
import { headerOf, readReply } from './read_reply';

/** The server answered a download with another status than success. */
export class DownloadError extends Error {
  override name = 'DownloadError';

  constructor(readonly reply: HttpResponse) {
    super(`The server answered with the status ${reply.statusCode}`);
  }
}

/** Without a base URL it serves for downloads by full address. */
export class DioClient extends CookiesHttpClient {
  get baseUrl(): string {
    return '';
  }

  /** Gives an `HttpResponse`. */
  send(method: HttpMethod, path: string, options?: RequestOptions): Observable<unknown> {
    return this.exchange(method, path, options);
  }

  /** Sends the request once for each subscriber. Statuses and failures are those of `transfer`. */
  protected exchange(method: HttpMethod, path: string, options?: RequestOptions): Observable<HttpResponse> {
    return defer(() => {
      const request = this.compose(method, this.baseUrl + path, options);
      return transfer(request).pipe(
        tap((reply) => this.takeCookies(reply, originOf(request.url))),
        map(readReply),
      );
    });
  }

  /** At the last step the file is saved; one that needn't be opened only if it belongs among the downloads. */
  download(path: string, options: DownloadOptions = {}): Observable<DownloadDto> {
    const { httpMethod = 'POST', fileName, needOpen = true, headers = [], ...rest } = options;
    const toDownloads = headers.some(({ name, value }) => name === 'saveToDownloads' && value === 'true');
    const sent = { ...rest, headers: headers.filter(({ name }) => name !== 'saveToDownloads') };
    return new Observable((subscriber) => {
      const listener = ({ bytes, total = 0 }: HttpProgress) => {
        if (bytes < total) subscriber.next({ percent: (bytes / total) * 100 });
      };
      return this.follow(httpMethod, this.baseUrl + path, sent, { of: 'reply', listener })
        .pipe(
          concatMap(async (reply) => {
            if (reply.status < 200 || reply.status > 299) throw new DownloadError(readReply(reply));
            const name = fileName ?? getFileNameByDisposition(headerOf(reply, 'content-disposition') ?? '');
            if (toDownloads || needOpen) await saveFile(name, reply.body, { toDownloads, needOpen });
            return { percent: 100, bytes: reply.body };
          }),
          tap({ error: (error) => console.warn(`error ${error}`) }),
        )
        .subscribe(subscriber);
    });
  }

  /** A refused upload fails with what the server answered: a list of errors, or an object. */
  sendFile(file: File, headers: readonly HttpHeader[], path: string): Observable<FileUploadState> {
    return new Observable((subscriber) =>
      defer(() => multipart(file))
        .pipe(
          concatMap(({ contentType, body }) => {
            const request = this.compose('POST', this.baseUrl + path, { headers: [...headers, contentType], body });
            const listener = ({ bytes }: HttpProgress) =>
              subscriber.next({ percentUpload: Math.floor((bytes * 100) / body.length) });
            return transfer(request, { of: 'request', listener });
          }),
          map(readUpload),
        )
        .subscribe(subscriber),
    );
  }

  /** Like a browser, it goes where the server sends a GET on to, up to five times. */
  private follow(
    method: HttpMethod,
    url: string,
    options: RequestOptions,
    report: ProgressReport,
    left = 5,
  ): Observable<HttpReply> {
    return transfer(this.compose(method, url, options), report).pipe(
      concatMap((reply) => {
        const location = headerOf(reply, 'location');
        const isSentOn = method === 'GET' && [301, 302, 303, 307, 308].includes(reply.status);
        if (!isSentOn || !location || left === 0) return of(reply);
        return this.follow(method, new URL(location, url).href, options, report, left - 1);
      }),
    );
  }

  private compose(method: HttpMethod, url: string, options: RequestOptions = {}): HttpRequest {
    const { body, contentType, headers = [] } = options;
    const named = new Map(headers.map(({ name, value }) => [name, value]));
    if (contentType) named.set('content-type', contentType.replace(/\s*;.*/, ''));
    // Also when a download leads elsewhere, cookies go to the client's own server only.
    const origin = originOf(url);
    const cookies = origin === originOf(this.baseUrl) ? this.cookiesFor(origin) : [];
    if (cookies.length > 0) named.set('cookie', `${cookies.map(({ name, value }) => `${name}=${value}`).join('; ')};`);
    const xsrf = cookies.find(({ name }) => name === 'XSRF-TOKEN');
    if (xsrf) named.set('X-XSRF-TOKEN', xsrf.value);
    return {
      method,
      url,
      headers: [...named].map(([name, value]) => ({ name, value })),
      body: typeof body === 'string' || body instanceof Uint8Array ? body : JSON.stringify(body ?? undefined),
      trustedCertificates: this.securityContext?.trustedCertificates ?? [],
    };
  }

  private takeCookies({ status, headers }: HttpReply, origin: string): void {
    // The host may have named another server, and handed over its session, while the reply was on its way.
    if (status === 302 || origin !== originOf(this.baseUrl)) return;
    for (const { name, value } of headers) {
      if (name.toLowerCase() !== 'set-cookie') continue;
      try {
        this.setCookies([parseCookie(value)], origin);
      } catch {
        // The request itself has succeeded: who takes it for failed may pay twice.
        console.warn("The server sent a cookie that can't be read");
      }
    }
  }
}
