// Reports changes of the wallet and the accounts, for pages that copy such data into a field. Pages that read the data
// in `build` are redrawn automatically.
import { merge, type Observable } from 'rxjs';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';

/**
 * Emits twice for a change of the wallet: at once, and again when all products are reloaded, which may take seconds.
 * The wallet's object is changed in place, so it already has the new data the first time.
 */
export function productChanges(): Observable<unknown> {
  const events = Injector.get(EventService);
  return merge(events.getEvent('updateProducts'), events.getEvent('afterProductsUpdated'));
}
