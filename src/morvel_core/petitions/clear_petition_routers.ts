// Selects the pages to close when a document is finished.
import type { RouteTest } from '~/toolkit/navigator';

/**
 * Returns a test for `popUntil`, which then closes the pages of the topmost document and the dialogs between them, down
 * to the first page of something else. Create a new test for each `popUntil`, because the test remembers the document.
 * With "cbr_pm/" as `start`, `popUntil` closes the pages of one of the wallet's operations instead. Pages whose names
 * begin with one of `addUrlForClear` are closed too.
 */
export function clearPetitionRouters(start = 'petition/', addUrlForClear: readonly string[] = []): RouteTest {
  let flow: string | undefined;
  return ({ settings: { name = '', arguments: args } }) => {
    if (flow === undefined && name.startsWith(start)) flow = start + name.slice(start.length).split('/')[0];
    if (args.isConfirmWindowDialog === true || args.isProgressDialog === true) return false;
    return flow === undefined || ![`${flow}/`, ...addUrlForClear].some((begin) => `${name}/`.startsWith(begin));
  };
}
