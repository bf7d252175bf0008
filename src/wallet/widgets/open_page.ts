// Opens a page at the customer's tap.
import type { Dictionary } from '~/toolkit/dictionary';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import type { Context } from '~/toolkit/state';

const opening = new WeakSet<Context>();

/** A page can take a moment to load: a second tap on the same element doesn't open another. Ends when the page closes. */
export async function openPage(context: Context, name: string, args?: Dictionary): Promise<void> {
  if (opening.has(context)) return;
  opening.add(context);
  await navigatorOf(context).pushNamed(name, args).catch(console.error);
  opening.delete(context);
}

/** The new page takes the place of the one that the element is on. */
export function replacePage(context: Context, name: string, args?: Dictionary): Promise<unknown> {
  return navigatorOf(context).pushNamedAndRemoveUntil(name, (below) => below !== routeOf(context), args);
}
