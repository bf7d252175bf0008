// What the host has handed over for a server, and the cookies that came since. The module keeps them itself.
import { originOf } from '~/morvel_core/http/server_address';
import type { Cookie } from '~/ravel_app/http/api_client';

export class Login {
  /** Whose it is; unknown until the bank has said so. */
  customerId: string | undefined;
  /** By the origin of the server that has set them, and by name, in the order in which they are sent. */
  private readonly jars = new Map<string, Map<string, string>>();
  private readonly home: string;

  /** `sessionId` is written "JSESSIONID=…". Throws when that is no cookie. */
  constructor(
    readonly server: string,
    sessionId?: string,
  ) {
    this.home = originOf(server);
    if (sessionId !== undefined) this.setCookie(parseCookie(sessionId));
  }

  /** Nobody is signed in with it. */
  get isEmpty(): boolean {
    return this.jars.size === 0;
  }

  /** What the server at `origin` has set, and over it what belongs to the login's own server. */
  cookiesFor(origin: string): readonly Cookie[] {
    const cookies = new Map([...(this.jars.get(origin) ?? []), ...(this.jars.get(this.home) ?? [])]);
    return Array.from(cookies, ([name, value]) => ({ name, value }));
  }

  setCookie({ name, value }: Cookie, origin = this.home): void {
    const jar = this.jars.get(origin) ?? new Map<string, string>();
    jar.delete(name);
    jar.set(name, value);
    this.jars.set(origin, jar);
  }
}

/** Reads the value of a "set-cookie" header; every cookie goes to its whole server, so attributes don't count. */
export function parseCookie(text: string): Cookie {
  const [pair = ''] = text.split(';', 1);
  const [name = '', ...rest] = pair.split('=').map((part) => part.trim());
  // Without the text, which may be a session.
  if (!name || rest.length === 0 || /\s/.test(name) || /\p{Cc}/u.test(pair.trim()))
    throw new TypeError('This is no cookie');
  return { name, value: rest.join('=') };
}
