// Opens pages at the customer's tap, and closes those that are out of date.
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { Toast } from '~/ravel_app/toast/toast';
import type { Dictionary } from '~/toolkit/dictionary';
import { logFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import { routeOf } from '~/toolkit/route_view';
import type { Context } from '~/toolkit/state';
import { baseTexts } from '~/wallet/texts/base';

/** The host scans the code itself, and then opens the page of the payment. */
const pagesBehind = new Map([['payment/qr', 'petition/wallet_c2b_transfer']]);

/** Whether the application has a page of this name. */
export function hasPage(name: string): boolean {
  return name !== '' && Injector.get(NavigatorKey).rootState.hasPage(pagesBehind.get(name) ?? name);
}

/** Gives what the page closes with. */
export function openPage<T>(context: Context, name: string, args?: Dictionary): Promise<T | undefined> {
  return orTell(context, navigatorOf(context).pushNamed<T>(name, args));
}

/** The new page takes the place of the one that the element is on. */
export function replacePage(context: Context, name: string, args?: Dictionary): Promise<unknown> {
  const isOther = (below: Route) => below !== routeOf(context);
  return orTell(context, navigatorOf(context).pushNamedAndRemoveUntil(name, isOther, args));
}

/** Never fails: the customer is told when a page can't be opened. */
export async function orTell<T>(context: Context, opening: Promise<T>): Promise<T | undefined> {
  try {
    return await opening;
  } catch (error) {
    logFailure('ERROR', error);
    Toast.of(context).show(baseTexts.unmappedError);
    return undefined;
  }
}

/** Closes all pages whose names begin so, also those that are covered. */
export function closePages(beginning: string): void {
  for (const route of Injector.get(NavigatorKey).currentState.routes) {
    if (route.settings.name?.startsWith(beginning)) route.close();
  }
}

/**
 * Where the page was opened more than once, the others go, with their dialogs: what is begun on this one would be done
 * once more there, or undone.
 */
export function closeCopies(context: Context): void {
  const own = routeOf(context);
  let isCopy = false;
  for (const route of Injector.get(NavigatorKey).currentState.routes) {
    if (route.look === 'page') isCopy = route !== own && route.settings.name === own?.settings.name;
    if (isCopy) route.close();
  }
}
