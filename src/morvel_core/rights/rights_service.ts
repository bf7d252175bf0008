// Looks up rights by name. A right says whether a feature is switched on, or which products a page may offer. Rights
// come from the configuration and, if the application enables that, also from the bank for the current customer.
import { defer, filter, map, type Observable, of } from 'rxjs';
import { isJsonObject } from '~/host/json';
import type { CustomerCache } from '~/morvel_core/caches/customer_cache';
import type { Product } from '~/morvel_core/product/product';
import { isOffered } from '~/morvel_core/product/product_rules';
import { ProductService } from '~/morvel_core/product/product_service';
import { SessionService } from '~/morvel_core/session/session_service';
import type { Config } from '~/ravel_app/config/config';
import type { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { PostConstruct } from '~/ravel_app/injector/provider';
import { logFailure } from '~/toolkit/log_failure';
import { isSwitched, parseRules, type Right, type RightSource, type Rules, readRight } from './right';

export type RightSources = { readonly [name: string]: RightSource };

/**
 * Loads the customer's rights from the bank. An application that sets "ovant.rights.service.enabled" must provide this.
 */
export abstract class HttpRights {
  abstract load(): Observable<RightSources>;
}

export class RightsService implements PostConstruct {
  private configured = new Map<string, RightSource>();

  constructor(
    private readonly config: Config,
    private readonly cache: CustomerCache,
    private readonly events: EventService,
  ) {
    this.configure();
  }

  /**
   * Reads the configured rights again whenever a configuration is loaded, and reloads the customer's rights on
   * "updateRights".
   */
  postConstruct(): void {
    this.events.getEvent('finishConfigLoad').subscribe(() => this.configure());
    this.events.getEvent('updateRights').subscribe(() => {
      console.info('update rights');
      this.initialize().subscribe({ error: (failure) => logFailure('update rights', failure) });
    });
  }

  /**
   * Loads the customer's rights if "ovant.rights.service.enabled" is set. These rights override configured ones with
   * the same names.
   */
  initialize(): Observable<true> {
    if (this.config.get('ovant.rights.service.enabled') !== true) return of(true);
    return defer(() => {
      const sessions = Injector.get(SessionService);
      const { current } = sessions;
      return Injector.get(HttpRights)
        .load()
        .pipe(
          filter(() => current === sessions.current),
          map((rights) => {
            this.cache.set('rights', new Map([...this.configured, ...Object.entries(rights)]));
            return true as const;
          }),
        );
    });
  }

  /**
   * Adds rights, or replaces those with the same names. Changes the customer's rights if they are loaded, otherwise the
   * configured ones.
   */
  putRights(rights: RightSources): void {
    for (const [name, right] of Object.entries(rights)) this.sources.set(name, right);
  }

  keyExists(name: string): boolean {
    return this.sources.has(name);
  }

  find(name: string): Right | undefined {
    const source = this.sources.get(name);
    return source && readRight(source);
  }

  /**
   * Without a product: whether the right is switched on, for everybody or for Android. With a product: whether a page
   * may offer that product according to the right. Returns `byDefault` for a right that isn't defined.
   */
  available(name: string, { byDefault = true, product }: { byDefault?: boolean; product?: Product } = {}): boolean {
    const right = this.find(name);
    if (!right) return byDefault;
    if (product) return isOffered(right, product, Injector.get(ProductService).getProducts());
    return isSwitched(right) ?? right.include.has('android');
  }

  /**
   * Returns the order in which the right sorts products. If the right defines no order, returns the order in
   * `otherwise`.
   */
  getSortOrder(name: string, otherwise: readonly string[]): Rules {
    const order = this.find(name)?.order;
    return order?.size ? order : parseRules(otherwise);
  }

  private get sources(): Map<string, RightSource> {
    return (this.cache.get('rights') as Map<string, RightSource> | undefined) ?? this.configured;
  }

  private configure(): void {
    const rights = this.config.get('ovant.rigths.data');
    this.configured = new Map(Object.entries((isJsonObject(rights) ? rights : {}) as RightSources));
  }
}
