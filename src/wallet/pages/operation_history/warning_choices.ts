// Some banks show a notice before the wallet's history is loaded. The phone stores the customer's answers to this
// notice under these keys.
import { Device } from '~/host/device';
import { Injector } from '~/ravel_app/injector/injector';

/** True once the customer has confirmed that they have read the notice. */
export const agree = 'wallet_history_agree';
/** True if the customer doesn't want to see the notice again. */
export const showNoMore = 'wallet_history_showNoMore';

export function isWarningHidden(): boolean {
  const { preferences } = Injector.get(Device);
  return preferences.get(agree) === true && preferences.get(showNoMore) === true;
}
