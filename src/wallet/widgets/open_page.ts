// Opens pages when the customer taps something, and closes pages that are out of date.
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

/**
 * Names that have no page of their own, and the page that finally opens. For "payment/qr", the host first scans a QR
 * code and then opens the payment's page.
 */
const targetPages = new Map([['payment/qr', 'petition/wallet_c2b_transfer']]);

/** Whether the application has the page that opens for this name. */
export function hasPage(name: string): boolean {
  return name !== '' && Injector.get(NavigatorKey).rootState.hasPage(targetPages.get(name) ?? name);
}

/** Resolves with the value that the page is closed with. If the page can't be opened, shows a message. */
export function openPage<T>(context: Context, name: string, args?: Dictionary): Promise<T | undefined> {
  return showIfFailed(context, navigatorOf(context).pushNamed<T>(name, args));
}

/** Opens a page that replaces the page of `context`. */
export function replacePage(context: Context, name: string, args?: Dictionary): Promise<unknown> {
  const isOther = (below: Route) => below !== routeOf(context);
  return showIfFailed(context, navigatorOf(context).pushNamedAndRemoveUntil(name, isOther, args));
}

/** Resolves like `opening`, but never rejects: if the page can't be opened, shows a message. */
export async function showIfFailed<T>(context: Context, opening: Promise<T>): Promise<T | undefined> {
  try {
    return await opening;
  } catch (error) {
    logFailure('The page was not opened', error);
    Toast.of(context).show(baseTexts.unmappedError);
    return undefined;
  }
}

/** Closes all pages whose names start with `prefix`, even covered ones. */
export function closePages(prefix: string): void {
  for (const route of Injector.get(NavigatorKey).currentState.routes) {
    if (route.settings.name?.startsWith(prefix)) route.close();
  }
}

/**
 * Call this when the customer starts an operation on a page. If the same page is open more than once, closes the other
 * copies and their dialogs. Otherwise the customer could repeat or undo the operation in another copy.
 */
export function closeCopies(context: Context): void {
  const own = routeOf(context);
  let isCopy = false;
  for (const route of Injector.get(NavigatorKey).currentState.routes) {
    if (route.look === 'page') isCopy = route !== own && route.settings.name === own?.settings.name;
    if (isCopy) route.close();
  }
}
