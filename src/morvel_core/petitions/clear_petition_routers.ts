// Selects the pages to close when a document is finished.
import type { RouteTest } from '~/toolkit/navigator';

/**
 * Returns a test for `popUntil` that closes all pages of the topmost document, and the dialogs between them. It stops
 * at the first page that belongs to something else. Use a new test for each call, because the test remembers the
 * document. The names of these pages begin with `start`: "petition/" for documents, "cbr_pm/" for the wallet's own
 * pages. Pages whose names begin with one of `addUrlForClear` are closed too.
 */
export function clearPetitionRouters(start = 'petition/', addUrlForClear: readonly string[] = []): RouteTest {
  let flow: string | undefined;
  return ({ settings: { name = '', arguments: args } }) => {
    if (flow === undefined && name.startsWith(start)) flow = start + name.slice(start.length).split('/')[0];
    if (args.isConfirmWindowDialog === true || args.isProgressDialog === true) return false;
    return flow === undefined || ![`${flow}/`, ...addUrlForClear].some((begin) => `${name}/`.startsWith(begin));
  };
}
