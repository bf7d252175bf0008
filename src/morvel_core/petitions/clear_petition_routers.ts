// Which pages a finished document leaves behind in the history.
import type { RouteTest } from '~/toolkit/navigator';

/**
 * For `popUntil`, made anew for each call: takes away the pages of the document on top, whatever its type is, and the
 * dialogs among them. Stops at the first page that belongs to something else. `start` is how the names of all
 * documents' pages begin; with "cbr_pm/" it does the same for a flow among the wallet's own pages. Pages whose names
 * begin as one of `addUrlForClear` go too.
 */
export function clearPetitionRouters(start = 'petition/', addUrlForClear: readonly string[] = []): RouteTest {
  let flow: string | undefined;
  return ({ settings: { name = '', arguments: args } }) => {
    if (flow === undefined && name.startsWith(start)) flow = start + name.slice(start.length).split('/')[0];
    if (args.isConfirmWindowDialog === true || args.isProgressDialog === true) return false;
    return flow === undefined || ![`${flow}/`, ...addUrlForClear].some((begin) => `${name}/`.startsWith(begin));
  };
}
