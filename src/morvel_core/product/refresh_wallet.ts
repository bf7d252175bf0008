// Refreshes the wallet's balance when the customer taps the refresh button.
import { type Subscription, takeUntil } from 'rxjs';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { Toast } from '~/ravel_app/toast/toast';
import type { Context } from '~/toolkit/state';

/**
 * Shows a message if the refresh fails with "walletNotRead". Unsubscribing prevents only this message, not the refresh.
 * "afterUpdateWallet" is sent in any case.
 */
export function refreshWallet(context: Context & { l10n(key: string): string }): Subscription {
  const events = Injector.get(EventService);
  const failures = events.getEvent('walletNotRead').pipe(takeUntil(events.getEvent('afterUpdateWallet')));
  const subscription = failures.subscribe(() => Toast.of(context).show(context.l10n('unmappedError')));
  events.next('updateWallet');
  return subscription;
}
