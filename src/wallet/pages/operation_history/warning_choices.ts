// What the customer has said to the notice that can stand before the history, as the phone keeps it.
import { Platform } from '~/host/platform';
import { Injector } from '~/ravel_app/injector/injector';

/** They have read it. */
export const agree = 'wallet_history_agree';
/** They don't want to see it again. */
export const showNoMore = 'wallet_history_showNoMore';

export function isWarningRead(): boolean {
  const { preferences } = Injector.get(Platform);
  return preferences.get(agree) === true && preferences.get(showNoMore) === true;
}
