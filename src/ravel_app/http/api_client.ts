// What every HTTP client of the module offers. The clients themselves belong to the bank's services and the wallet.
import type { Observable } from 'rxjs';

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';
export type HttpHeader = { readonly name: string; readonly value: string };
export type Cookie = { readonly name: string; readonly value: string };

export type HttpResponse = { readonly statusCode: number; readonly response: unknown };

/** Whom a client's connections trust besides the authorities that the platform knows. */
export type SecurityContext = { readonly trustedCertificates: readonly string[] };

export interface RequestOptions {
  readonly body?: unknown;
  readonly contentType?: string;
  readonly headers?: readonly HttpHeader[];
}

export type DownloadOptions = RequestOptions & {
  /** POST unless given. */
  readonly httpMethod?: HttpMethod;
  readonly fileName?: string;
  /** Whether the host opens the file when it is complete; it does unless told otherwise. */
  readonly needOpen?: boolean;
};

/** Progress of a download; the last one, at 100 per cent, has the whole file. */
export type DownloadDto = { readonly percent?: number; readonly bytes?: Uint8Array };

/** Progress of an upload; the last one has the server's identifier of the file and its whole reply. */
export type FileUploadState = {
  readonly percentUpload: number;
  readonly uuid?: string;
  readonly data?: { readonly [key: string]: unknown };
};

export abstract class ApiClient {
  abstract readonly baseUrl: string;
  securityContext?: SecurityContext;

  /** Gives one reply, or ends without a value when the session is lost. The reader checks what the reply holds. */
  abstract send(method: HttpMethod, path: string, options?: RequestOptions): Observable<unknown>;

  abstract download(path: string, options?: DownloadOptions): Observable<DownloadDto>;

  abstract sendFile(file: File, headers: readonly HttpHeader[], path: string): Observable<FileUploadState>;
}
