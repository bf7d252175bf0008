// Selects the pages to close when a document is finished.
import type { RouteTest } from '~/toolkit/navigator';

/**
 * Returns a test that tells `popUntil` at which page to stop. `popUntil` then closes all pages of the topmost document,
 * for example those whose names begin with "petition/wallet_sell/", and the dialogs over them. Create a new test for
 * each `popUntil`, because the test remembers the document.
 *
 * With "cbr_pm/" as `start`, the pages of one of the wallet's operations are closed instead. Pages whose names begin
 * with one of `addUrlForClear` are closed too.
 */
export function clearPetitionRouters(start = 'petition/', addUrlForClear: readonly string[] = []): RouteTest {
  let flow: string | undefined;
  return ({ settings: { name = '', arguments: args } }) => {
    if (flow === undefined && name.startsWith(start)) flow = start + name.slice(start.length).split('/')[0];
    if (args.isConfirmWindowDialog === true || args.isProgressDialog === true) return false;
    return flow === undefined || ![`${flow}/`, ...addUrlForClear].some((begin) => `${name}/`.startsWith(begin));
  };
}
