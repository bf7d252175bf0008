// For pages that copy something of the wallet or the accounts into a field. What is only shown follows by itself.
import { merge, type Observable } from 'rxjs';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';

/**
 * The wallet's record stays the same object and is changed at once, while the reload of all products that follows may
 * have to wait for seconds. So this tells of both.
 */
export function productChanges(): Observable<unknown> {
  const events = Injector.get(EventService);
  return merge(events.getEvent('updateProducts'), events.getEvent('afterProductsUpdated'));
}
