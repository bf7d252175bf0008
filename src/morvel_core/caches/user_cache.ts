// Cached data of the signed-in user, who may act for several customers.
import { CacheMap } from '~/ravel_app/config/cache_map';
import { Injector } from '~/ravel_app/injector/injector';
import { CustomerCache } from './customer_cache';

export class UserCache extends CacheMap<string, unknown> {
  /** Also clears the customer's cache. */
  override clear(): void {
    Injector.find(CustomerCache)?.clear();
    super.clear();
  }
}
