// The customer's session at the bank. The module outlives sessions: the host comes back with another one, for the same
// customer or for somebody else, while requests of the old one are still on their way. Each request belongs to a session,
// and what comes of it changes that one alone.
import { Subject } from 'rxjs';
import { Login } from './login';

declare module '~/ravel_app/http/api_client' {
  interface RequestOptions {
    /** The session that the request belongs to: the current customer's, if none is given. */
    readonly session?: Session;
  }
}

/** One customer's stay. It lasts while the host renews it for the same customer. */
export class Session {
  /** Unknown until the customers are loaded. */
  customerId: string | undefined;
  /** Nobody is signed in with it any more. */
  isOver = false;

  /** With it requests go out; another one once the host has handed over a fresh login of the same customer. */
  constructor(public login = new Login('')) {}
}

type HandOver = { readonly id?: string | undefined; readonly server?: string | undefined };

export class SessionService {
  /** That of the customer whose pages are open. */
  current = new Session();
  /** Gives the session of a customer who has taken the place of another. */
  readonly begun = new Subject<Session>();
  /** Gives a session in which nobody is signed in any more. */
  readonly ended = new Subject<Session>();
  /** Handed over by the host; nobody knows yet for whom it is. */
  private next: Session | undefined;
  private handed = { id: undefined as string | undefined, server: '' };
  /** Finds out for whom the newest session is; the service of the customers does it. */
  identify: () => Promise<unknown> = async () => {};

  /** The session whose customers are to be loaded. */
  get newest(): Session {
    return this.next ?? this.current;
  }

  /** The customers and what belongs to them have to be loaded before a page is shown. */
  get isUnknown(): boolean {
    return this.next !== undefined || this.current.customerId === undefined || this.current.isOver;
  }

  /**
   * What a call of the host says of the session: `id` as "JSESSIONID=…". It is a new one when the id is another than the
   * host handed over last, when the server is another, and after the last one has ended. A server never gets the id that
   * was handed over for another. Tells whether it is new.
   */
  handOver({ id = this.handed.id, server = this.handed.server }: HandOver): boolean {
    const isOtherServer = server !== this.handed.server;
    const isOtherId = id !== this.handed.id;
    if (!isOtherServer && !isOtherId && !this.newest.isOver) return false;
    this.next = new Session(new Login(server, isOtherId || !isOtherServer ? id : undefined));
    this.handed = { id, server };
    return true;
  }

  /** The newest session is this customer's. Somebody else's ends with that; the same customer's goes on with the new login. */
  begin(customerId: string | undefined): void {
    const { current: before, newest } = this;
    this.next = undefined;
    if (before.customerId === customerId && !before.isOver) {
      before.login = newest.login;
      return;
    }
    const session = newest === before ? new Session(before.login) : newest;
    session.customerId = customerId;
    this.current = session;
    this.end(before);
    this.begun.next(session);
  }

  /** Nobody is signed in any more: whatever the host hands over next counts as new. */
  end(session = this.current): void {
    if (session.isOver) return;
    session.isOver = true;
    this.ended.next(session);
  }

  /**
   * For a request that the server has refused because it doesn't know the login: whether the same customer has another by
   * now. Fails when it can't be found out for whom the newest is.
   */
  async isRenewed(session: Session, used: Login): Promise<boolean> {
    if (session === this.current && this.next) await this.identify();
    return session.login !== used && !session.isOver;
  }
}
