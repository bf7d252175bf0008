// Sessions of the bank stand-in. The host logs the customer in, and the module sends the session's cookie.
import type { HttpReply } from '~/morvel_core/http/host_http';
import { reject } from './http';
import type { Customer } from './state';

export interface Session {
  id: string;
  customer: Customer;
  token: string;
  /** Whether the client has sent the XSRF token's cookie back. From then on it must also send the token as a header. */
  isTokenKnown: boolean;
  /** Whether the customer has logged in at the state services portal. */
  isIdentified?: boolean;
}

export class Sessions {
  private readonly open = new Map<string, Session>();

  start(customer: Customer): Session {
    const session = { id: crypto.randomUUID(), customer, token: crypto.randomUUID(), isTokenKnown: false };
    this.open.set(session.id, session);
    return session;
  }

  end(id: string): void {
    this.open.delete(id);
  }

  endAll(): void {
    this.open.clear();
  }

  /** The signed-in customers, one for each session. */
  get customers(): Customer[] {
    return Array.from(this.open.values(), ({ customer }) => customer);
  }

  of(headers: Headers): Session | undefined {
    const id = /(?:^|;\s*)JSESSIONID=([^;]*)/.exec(headers.get('cookie') ?? '')?.[1];
    return id === undefined ? undefined : this.open.get(id);
  }
}

const hasToken = (session: Session, headers: Headers): boolean =>
  headers.get('cookie')?.includes(`XSRF-TOKEN=${session.token}`) ?? false;

/** Rejects a request that changes something but lacks the token's header, because another site could have sent it. */
export function checkToken(session: Session, method: string, headers: Headers): void {
  session.isTokenKnown ||= hasToken(session, headers);
  if (method !== 'GET' && session.isTokenKnown && headers.get('x-xsrf-token') !== session.token)
    reject('xsrf', 'Запрос отклонен', { status: 403 });
}

/**
 * Rejects a request over the wallet's own TLS connection if its header `CustomerHash` belongs to another customer. The
 * header is optional. It contains the SHA-1 hash of the customer's id, in hexadecimal.
 */
export async function checkCustomerHash({ customer }: Session, headers: Headers): Promise<void> {
  const digest = await crypto.subtle.digest('SHA-1', new TextEncoder().encode(String(customer.id)));
  const hash = Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('');
  if ((headers.get('customerhash') ?? hash) !== hash) reject('customer_hash', 'Запрос отклонен', { status: 403 });
}

/**
 * Adds the XSRF token's cookie to a reply. Every reply gets the cookie until the client has sent it back, because
 * clients ignore the cookies of some replies.
 */
export function giveToken(session: Session, headers: Headers, reply: HttpReply): HttpReply {
  if (hasToken(session, headers)) return reply;
  const cookie = { name: 'Set-Cookie', value: `XSRF-TOKEN=${session.token}; Path=/; Secure` };
  return { ...reply, headers: [...reply.headers, cookie] };
}
