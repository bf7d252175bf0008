// What follows wherever money has moved, or may have.
import { take } from 'rxjs';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';

/** Reads the wallet from the platform and then, also when that fails, the customer's products. */
export function refreshMoney(): void {
  const events = Injector.get(EventService);
  events
    .getEvent('afterUpdateWallet')
    .pipe(take(1))
    .subscribe(() => events.next('updateProducts'));
  events.next('updateWallet');
}
