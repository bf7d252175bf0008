// Cached data of the current customer.
import { CacheMap } from '~/ravel_app/config/cache_map';

export class CustomerCache extends CacheMap<string, unknown> {}
