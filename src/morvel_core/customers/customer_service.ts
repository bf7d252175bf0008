// The customers for whom the signed-in user acts, and which of them is current.
import { filter, finalize, lastValueFrom, map, type Observable, of, shareReplay } from 'rxjs';
import type { UserCache } from '~/morvel_core/caches/user_cache';
import type { Session, SessionService } from '~/morvel_core/session/session_service';
import type { Config } from '~/ravel_app/config/config';
import type { EventService } from '~/ravel_app/event/event_service';
import { type Customer, loadCustomers } from './customer';

export class CustomerService {
  private loading: { readonly session: Session; readonly result: Observable<true> } | undefined;

  constructor(
    private readonly cache: UserCache,
    private readonly events: EventService,
    private readonly config: Config,
    private readonly sessions: SessionService,
  ) {
    sessions.identify = () => lastValueFrom(this.initialize(), { defaultValue: undefined });
    sessions.ended.subscribe(() => cache.clear());
  }

  get customers(): readonly Customer[] {
    return (this.cache.get('customers') ?? []) as Customer[];
  }

  /** Unknown until the customers are loaded, and after a logout. */
  get currentCustomer(): Customer | undefined {
    return this.cache.get('currentCustomer') as Customer | undefined;
  }

  /**
   * Loads the customers of the newest session unless they are known; with `force` in any case. Whoever asks meanwhile gets
   * the same load. It ends without a value when the session is lost, or another has taken its place. When it fails, the
   * known ones stay. The event "updateCustomer" tells who is current.
   */
  initialize({ force = false } = {}): Observable<true> {
    const session = this.sessions.newest;
    if (this.loading?.session === session) return this.loading.result;
    if (!force && !this.sessions.isUnknown && this.cache.has('customers')) return of(true);
    const result = loadCustomers(this.config.get('ovant.application.type'), session).pipe(
      filter(() => session === this.sessions.newest),
      map((customers) => this.take(customers)),
      finalize(() => {
        if (this.loading?.result === result) this.loading = undefined;
      }),
      shareReplay({ bufferSize: 1, refCount: true }),
    );
    this.loading = { session, result };
    return result;
  }

  private take(customers: readonly Customer[]): true {
    const current = customers.find((customer) => customer.current);
    if (!current) throw new Error('None of the customers is current');
    this.sessions.begin(current.id);
    this.cache.set('currentCustomer', current);
    this.cache.set('customers', customers);
    this.events.next('updateCustomer', { currentCustomerId: current.id });
    return true;
  }
}
