// A customer's login at a server: the session's cookie from the host, and the cookies that servers have set since. The
// module stores cookies itself, because the host keeps none.
import { originOf } from '~/morvel_core/http/server_address';
import type { Cookie } from '~/ravel_app/http/api_client';

export class Login {
  /** The customer to whom the login belongs. Undefined until the bank has told the module who that is. */
  customerId: string | undefined;
  /** Cookies by the origin of the server that has set them, and then by name, in the order in which they are sent. */
  private readonly jars = new Map<string, Map<string, string>>();
  private readonly ownOrigin: string;

  /** Throws if `sessionId` isn't a cookie such as "JSESSIONID=…". */
  constructor(
    readonly server: string,
    sessionId?: string,
  ) {
    this.ownOrigin = originOf(server);
    if (sessionId !== undefined) this.setCookie(parseCookie(sessionId));
  }

  /** Whether there are no cookies, which means that nobody is signed in. */
  get isEmpty(): boolean {
    return this.jars.size === 0;
  }

  /**
   * Returns the cookies that the server at `origin` has set, and those of the login's own server. If both have set a
   * cookie of the same name, the cookie of the login's own server is returned.
   */
  cookiesFor(origin: string): readonly Cookie[] {
    const cookies = new Map([...(this.jars.get(origin) ?? []), ...(this.jars.get(this.ownOrigin) ?? [])]);
    return Array.from(cookies, ([name, value]) => ({ name, value }));
  }

  setCookie({ name, value }: Cookie, origin = this.ownOrigin): void {
    const jar = this.jars.get(origin) ?? new Map<string, string>();
    jar.delete(name);
    jar.set(name, value);
    this.jars.set(origin, jar);
  }
}

/**
 * Parses the value of a "set-cookie" header. Attributes are ignored, because each cookie is sent with all requests to
 * its server.
 */
export function parseCookie(text: string): Cookie {
  const [pair = ''] = text.split(';', 1);
  const [name = '', ...rest] = pair.split('=').map((part) => part.trim());
  // Leave the text out of the error message, because it may be a session's cookie.
  if (!name || rest.length === 0 || /\s/.test(name) || /\p{Cc}/u.test(pair.trim()))
    throw new TypeError('This is no cookie');
  return { name, value: rest.join('=') };
}
