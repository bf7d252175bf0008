// What follows wherever an auto-payment was set, changed or cancelled.
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';

/** Closes the pages that led there, since they show it as it was, and has the list read anew. */
export function closeAutoPaymentPages(): void {
  for (const route of Injector.get(NavigatorKey).currentState.routes) {
    if (route.settings.name?.startsWith('cbr_pm/auto_payment_')) route.close();
  }
  Injector.get(EventService).next('afterUpdateAutoPayments');
}
