// The interface of all HTTP clients. The clients themselves are in the banking services and in the wallet.
import type { Observable } from 'rxjs';

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';
export type HttpHeader = { readonly name: string; readonly value: string };
export type Cookie = { readonly name: string; readonly value: string };

export type HttpResponse = { readonly statusCode: number; readonly response: unknown };

/** Certificate authorities that a client trusts in addition to those of the phone, as PEM texts. */
export type SecurityContext = { readonly trustedCertificates: readonly string[] };

export interface RequestOptions {
  readonly body?: unknown;
  readonly contentType?: string;
  readonly headers?: readonly HttpHeader[];
}

export type DownloadOptions = RequestOptions & {
  /** POST by default. */
  readonly httpMethod?: HttpMethod;
  readonly fileName?: string;
  /** Whether the host opens the file once it is downloaded. True by default. */
  readonly needOpen?: boolean;
};

/** Progress of a download. The last value has a `percent` of 100 and the whole file. */
export type DownloadDto = { readonly percent?: number; readonly bytes?: Uint8Array };

/** Progress of an upload. The last value also has the file's ID on the server and the server's full reply. */
export type FileUploadState = {
  readonly percentUpload: number;
  readonly uuid?: string;
  readonly data?: { readonly [key: string]: unknown };
};

export abstract class ApiClient {
  abstract readonly baseUrl: string;
  securityContext?: SecurityContext;

  /**
   * Emits one reply, or completes without a value if the session is lost. The reply isn't validated: the caller must do
   * that.
   */
  abstract send(method: HttpMethod, path: string, options?: RequestOptions): Observable<unknown>;

  abstract download(path: string, options?: DownloadOptions): Observable<DownloadDto>;

  abstract sendFile(file: File, headers: readonly HttpHeader[], path: string): Observable<FileUploadState>;
}
