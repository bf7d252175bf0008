// Routes to the pages of a document. All of a document's pages and texts are loaded together when one of its pages is
// first opened.
import { concatMap, from } from 'rxjs';
import { WalletPetition } from '~/morvel_core/petitions/wallet_petition';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import type { GroupPageRouter, PageRouter } from '~/ravel_app/router/page_router';
import type { PaymentModule, PaymentPages } from './payment_module';

/**
 * Requests the document's data as soon as the customer opens the page, while the page's code is still loading. If the
 * service that loads documents isn't available yet, waits for this service first.
 */
const prefetchDocument: PageRouter['prefetch'] = ({ id, linkedId }, { code }) => {
  const [petition, linked] = [id, linkedId].map((each) => (each ? String(each) : undefined));
  const ask = () => Injector.get(WalletPetition).petitionInfo(String(code), petition, linked, false);
  if (Injector.find(WalletPetition)) return ask();
  return from(Injector.get(NavigatorKey).rootState.loadDeferred()).pipe(concatMap(ask));
};

export type Pages = Pick<GroupPageRouter, 'locale' | 'children'>;

/** Returns a function that loads a module and resolves with one entry of it: a page or the texts. */
export function pageOf<M, Name extends keyof M>(load: () => Promise<M>, name: Name): () => Promise<M[Name]> {
  return async () => (await load())[name];
}

/**
 * Routes of a payment that is made at once. The form opens empty, with a copy of an older payment, or with a saved
 * payment.
 */
export function paymentRoutes(
  load: () => Promise<PaymentModule>,
  { canBeCopied = true, more = [] as readonly PageRouter[] } = {},
): Pages {
  const edit = pageOf(load, 'edit');
  return savedRoutes(load, [
    ...more,
    { path: '', loader: edit, prefetch: prefetchDocument },
    { path: 'history_view/:id', loader: pageOf(load, 'historyView') },
    ...(canBeCopied ? [{ path: ':linkedId', loader: edit, prefetch: prefetchDocument }] : []),
  ]);
}

/** Routes of a payment that the platform makes later. Until then the customer can change the payment. */
export function plannedRoutes(load: () => Promise<PaymentPages>): Pages {
  const edit = pageOf(load, 'edit');
  return savedRoutes(load, [
    { path: '', loader: edit },
    { path: 'from/:linkedId', loader: edit },
    { path: 'create_exist/:walletId', data: { createExisting: true }, loader: edit },
    { path: 'copy/:linkedId', data: { createNew: true }, loader: edit },
  ]);
}

function savedRoutes(load: () => Promise<PaymentPages>, first: readonly PageRouter[]): Pages {
  return {
    locale: pageOf(load, 'texts'),
    children: [
      ...first,
      { path: 'edit/:id', loader: pageOf(load, 'edit') },
      { path: 'sign/:id', loader: pageOf(load, 'sign'), prefetch: prefetchDocument },
      { path: 'view/:id', loader: pageOf(load, 'view') },
    ],
  };
}
