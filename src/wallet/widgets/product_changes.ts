// For pages that copy data of the wallet or the accounts into a field. Data that is only shown is updated by itself.
import { merge, type Observable } from 'rxjs';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';

/**
 * Emits twice for a change of the wallet: at once, because the wallet's record is already changed, and after the reload
 * of all products, which may come seconds later.
 */
export function productChanges(): Observable<unknown> {
  const events = Injector.get(EventService);
  return merge(events.getEvent('updateProducts'), events.getEvent('afterProductsUpdated'));
}
