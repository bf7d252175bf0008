// Warns the customer if the wallet is blocked or suspended in the bank's own record.
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { logNavigationFailure } from '~/toolkit/log_failure';
import type { Route } from '~/toolkit/route';

const isSummary = ({ settings }: Route) => settings.name === 'summary';

/**
 * `status` is the bank's code for the wallet's state. The page of a blocked wallet ("BLCK") stays open, because the
 * customer can unblock the wallet there. From a suspended wallet ("SUSP"), the customer returns to the host.
 */
export async function warnOfBankState(status: string | undefined): Promise<void> {
  const navigator = Injector.get(NavigatorKey).rootState;
  const warning = new Map([
    ['BLCK', 'cbr_pm/bank_wallet_blocked_warning'],
    ['SUSP', 'cbr_pm/bank_wallet_suspended_warning'],
  ]).get(status ?? '');
  if (!warning) return;
  await navigator.pushNamed(warning).catch(logNavigationFailure);
  if (status !== 'SUSP') return;
  if (navigator.navigatorState.routes.some(isSummary)) navigator.popUntil(isSummary);
  else await navigator.pushNamedAndRemoveUntil('summary', () => false);
}
