// Which pages a finished document leaves behind in the history.
import type { RouteTest } from '~/toolkit/navigator';

type Options = {
  /** How the names of the pages begin among which a flow is looked for. */
  specificStartUrl?: string;
  /** Further pages that belong to the flow: "cbr_pm/block" stands for all names that begin with these parts. */
  addUrlForClear?: readonly string[];
  /** False stops at the progress overlay. */
  progressToo?: boolean;
};

/**
 * For `popUntil`, made anew for each call: takes away the pages of the document on top, whatever its type is, and the
 * dialogs among them. Stops at the first page that belongs to something else.
 */
export function clearPetitionRouters(options: Options = {}): RouteTest {
  const { specificStartUrl: start = 'petition/', addUrlForClear = [], progressToo = true } = options;
  let flow: string | undefined;
  return ({ settings: { name = '', arguments: args } }) => {
    if (flow === undefined && name.startsWith(start)) flow = start + name.slice(start.length).split('/')[0];
    if (args.isConfirmWindowDialog === true || (progressToo && args.isProgressDialog === true)) return false;
    if (flow === undefined) return true;
    return ![flow, ...addUrlForClear].some((path) => `${name}/`.startsWith(`${path}/`));
  };
}
