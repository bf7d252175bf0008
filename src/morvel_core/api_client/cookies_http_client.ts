// The cookies of an HTTP client. The module keeps them itself: the session's comes from the host, and the wallet's
// clients take them over.
import { ApiClient, type Cookie } from '~/ravel_app/http/api_client';

export abstract class CookiesHttpClient extends ApiClient {
  /** By name, in the order in which they are sent. A cookie that a server set remembers that server's origin. */
  private readonly stored = new Map<string, Cookie & { readonly origin?: string | undefined }>();

  get cookies(): readonly Cookie[] {
    return [...this.stored.values()].map(({ name, value }) => ({ name, value }));
  }

  /**
   * Replaces the cookies of the same names. Those that the server at `origin` set are forgotten when the client turns to
   * another server; those handed over by the host or another client stay.
   */
  setCookies(cookies: readonly Cookie[], origin?: string): void {
    for (const { name, value } of cookies) {
      this.stored.delete(name);
      this.stored.set(name, { name, value, origin });
    }
  }

  /** Takes the session from the host, written "JSESSIONID=…". Throws when that is no cookie. */
  setCookiesFromString(text?: string): void {
    if (text !== undefined) this.setCookies([parseCookie(text)]);
  }

  protected cookiesFor(origin: string): readonly Cookie[] {
    for (const cookie of this.stored.values()) {
      if (cookie.origin !== undefined && cookie.origin !== origin) this.stored.delete(cookie.name);
    }
    return this.cookies;
  }
}

/** Reads the value of a "set-cookie" header; every cookie goes to its client's whole server, so attributes don't count. */
export function parseCookie(text: string): Cookie {
  const [, name, value] = /^\s*([^\s=;\p{Cc}]+)\s*=\s*([^;\p{Cc}]*?)\s*(?:;|$)/u.exec(text) ?? [];
  // Without the text, which may be a session.
  if (name === undefined || value === undefined) throw new TypeError('This is no cookie');
  return { name, value };
}
