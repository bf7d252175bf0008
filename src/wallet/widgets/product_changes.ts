// Reports changes of the wallet and the accounts. Only pages that copy such data into a field need this, because pages
// that read the data in `build` are redrawn automatically.
import { merge, type Observable } from 'rxjs';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';

/**
 * Emits twice for a change of the wallet: at once, and again when all products have been reloaded, which can take
 * seconds. The wallet already has its new data the first time, because its object is changed in place. The accounts
 * have theirs only the second time.
 */
export function productChanges(): Observable<unknown> {
  const events = Injector.get(EventService);
  return merge(events.getEvent('updateProducts'), events.getEvent('afterProductsUpdated'));
}
