// The customers for whom the signed-in user acts, and which of them is current.
import { finalize, map, type Observable, of, shareReplay } from 'rxjs';
import type { UserCache } from '~/morvel_core/caches/user_cache';
import type { Config } from '~/ravel_app/config/config';
import type { EventService } from '~/ravel_app/event/event_service';
import { type Customer, loadCustomers } from './customer';

export class CustomerService {
  private loading: Observable<true> | undefined;

  constructor(
    private readonly cache: UserCache,
    private readonly events: EventService,
    private readonly config: Config,
  ) {}

  get customers(): readonly Customer[] {
    return (this.cache.get('customers') ?? []) as Customer[];
  }

  /** Unknown until the customers are loaded, and after a logout. */
  get currentCustomer(): Customer | undefined {
    return this.cache.get('currentCustomer') as Customer | undefined;
  }

  /**
   * Loads the customers unless they are known; with `force` in any case. Whoever asks meanwhile gets the same load.
   * When it fails, the known ones stay. The event "updateCustomer" tells who is current.
   */
  initialize({ force = false } = {}): Observable<true> {
    if (this.loading) return this.loading;
    if (!force && this.cache.has('customers')) return of(true);
    this.loading = loadCustomers(this.config.get('ovant.application.type')).pipe(
      map((customers) => {
        const current = customers.find((customer) => customer.current);
        if (!current) throw new Error('None of the customers is current');
        this.cache.set('currentCustomer', current);
        this.cache.set('customers', customers);
        this.events.next('updateCustomer', { currentCustomerId: current.id });
        return true as const;
      }),
      finalize(() => {
        this.loading = undefined;
      }),
      shareReplay({ bufferSize: 1, refCount: true }),
    );
    return this.loading;
  }
}
