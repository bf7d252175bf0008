// What the customer has said to the notice that can stand before the history, as the phone keeps it.
import { Platform } from '~/host/platform';
import { Injector } from '~/ravel_app/injector/injector';

/** The customer has read the notice. */
export const agree = 'wallet_history_agree';
/** The customer doesn't want to see the notice again. */
export const showNoMore = 'wallet_history_showNoMore';

export function isWarningRead(): boolean {
  const { preferences } = Injector.get(Platform);
  return preferences.get(agree) === true && preferences.get(showNoMore) === true;
}
