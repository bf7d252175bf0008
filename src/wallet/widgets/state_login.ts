// The login at the state services portal, for pages that require it.
import { isJsonObject } from '~/host/json';
import { Toast } from '~/ravel_app/toast/toast';
import { logNavigationFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import type { Context } from '~/toolkit/state';

/**
 * Warns the customer that the portal will open, and then opens it. Resolves with whether the customer has logged in. A
 * customer who returns from the portal without a login sees a message.
 */
export async function loginAtStatePortal(context: Context): Promise<boolean> {
  const navigator = navigatorOf(context);
  if ((await navigator.pushNamed('cbr_pm/esia_warning').catch(logNavigationFailure)) !== true) return false;
  const result = await navigator.pushNamed('cbr_pm/esia').catch(logNavigationFailure);
  if (isJsonObject(result) && result.success === true) return true;
  // If the page has closed meanwhile, another customer may be signed in, who must not see this message.
  if (routeOf(context)?.owner) Toast.of(context).show('Произошла ошибка авторизации на Госуслугах');
  return false;
}
