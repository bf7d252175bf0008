// The customer's products: loads them and keeps them.
import {
  catchError,
  combineLatest,
  concatMap,
  defer,
  EMPTY,
  finalize,
  from,
  map,
  type Observable,
  of,
  shareReplay,
  take,
  takeUntil,
} from 'rxjs';
import type { CustomerCache } from '~/morvel_core/caches/customer_cache';
import type { Session, SessionService } from '~/morvel_core/session/session_service';
import { isOn } from '~/ravel_app/config/config';
import type { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { PostConstruct } from '~/ravel_app/injector/provider';
import type { Account } from './bank_products';
import { CbrPm } from './cbr_pm';
import type { Product } from './product';

/** For an application that gets the bank's products in another way than from the wallet's server. */
export abstract class HttpProduct {
  abstract loadProduct(): Observable<readonly Product[]>;
}

/** Adds products of its own to the bank's. Provided with `multi`; one that fails counts as having none. */
export abstract class ProductLoader {
  abstract load(): Observable<readonly Product[]>;
}

/**
 * In milliseconds. An event is ignored when the last one is not longer ago than `burstTime`; the reload follows at once
 * when it is longer ago than `quietTime`, else after the delay.
 */
const burstTime = 1000;
const quietTime = 4000;
const reloadDelay = 4010;

export class ProductService implements PostConstruct {
  private loading: { readonly session: Session; readonly result: Observable<Product[]> } | undefined;
  private lastUpdateTime = Number.NEGATIVE_INFINITY;
  private updateTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly cache: CustomerCache,
    private readonly events: EventService,
    private readonly sessions: SessionService,
  ) {}

  /** Reloads on "updateProducts", then sends "afterProductsUpdated"; of a burst, on the first and after the last. */
  postConstruct(): void {
    this.events.getEvent('updateProducts').subscribe(() => this.update());
  }

  /**
   * Loads the current customer's products; whoever asks meanwhile gets the same load. It ends without a value with the
   * customer's session. When it fails, the known ones stay.
   */
  initialize(): Observable<Product[]> {
    const session = this.sessions.current;
    if (this.loading?.session === session) return this.loading.result;
    if (session.isOver) return EMPTY;
    const others = Injector.getAll(ProductLoader).map((loader) =>
      defer(() => loader.load()).pipe(catchError(() => of([]))),
    );
    const bank = defer(() => Injector.find(HttpProduct)?.loadProduct() ?? loadFromServer());
    const result: Observable<Product[]> = combineLatest([bank, ...others]).pipe(
      take(1),
      takeUntil(this.sessions.endOf(session)),
      map((lists) => {
        const products = lists.flat();
        // A later load may have been started since.
        if (this.loading?.result === result) this.cache.set('products', products);
        return products;
      }),
      finalize(() => {
        if (this.loading?.result === result) this.loading = undefined;
      }),
      shareReplay({ bufferSize: 1, refCount: true }),
    );
    this.loading = { session, result };
    return result;
  }

  /** None in administrator mode. */
  getProducts(): Product[] {
    if (isOn('ovant.admin_mode.enabled')) return [];
    return [...((this.cache.get('products') ?? []) as Product[])];
  }

  getProductById(id: string | undefined): Product | undefined {
    return this.getProducts().find((product) => product.id === id);
  }

  getWallet(id: string | undefined): CbrPm | undefined {
    const product = this.getProductById(id);
    return product instanceof CbrPm ? product : undefined;
  }

  getAccounts(): Account[] {
    return this.getProducts().filter((product) => product.category === 'account');
  }

  private update(): void {
    const now = performance.now();
    const pause = now - this.lastUpdateTime;
    if (pause < burstTime) return;
    this.lastUpdateTime = now;
    clearTimeout(this.updateTimer);
    if (pause > quietTime) this.reload();
    else this.updateTimer = setTimeout(() => this.events.next('updateProducts'), reloadDelay);
  }

  private reload(): void {
    this.loading = undefined;
    this.initialize().subscribe({ next: () => this.events.next('afterProductsUpdated'), error: () => {} });
  }
}

/** Its code isn't needed before the first load, and is too much for the module's start. */
function loadFromServer(): Observable<readonly Product[]> {
  return from(import('./bank_products')).pipe(concatMap(({ loadProducts }) => loadProducts()));
}
