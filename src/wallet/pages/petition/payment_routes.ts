// The routes to the pages of a document. Their code and texts come together, when the first of them is opened.
import { concatMap, from } from 'rxjs';
import { WalletPetition } from '~/morvel_core/petitions/wallet_petition';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import type { GroupPageRouter, PageRouter } from '~/ravel_app/router/page_router';
import type { PaymentModule, PaymentPages } from './payment_module';

/**
 * What the form or the page of confirmation begins with. It is asked for at the tap itself, unless that comes so early
 * on the first page that its service is on its way.
 */
const askDocument: PageRouter['ask'] = ({ id, linkedId }, { code }) => {
  const [petition, linked] = [id, linkedId].map((each) => (each ? String(each) : undefined));
  const ask = () => Injector.get(WalletPetition).petitionInfo(String(code), petition, linked, false);
  if (Injector.find(WalletPetition)) return ask();
  return from(Injector.get(NavigatorKey).rootState.bringLate()).pipe(concatMap(ask));
};

export type Pages = Pick<GroupPageRouter, 'locale' | 'children'>;

/** Brings one of the pages that a folder's module has. */
export function pageOf<M, Name extends keyof M>(load: () => Promise<M>, name: Name): () => Promise<M[Name]> {
  return async () => (await load())[name];
}

/** Its form opens empty, as a copy of an older payment, or with a saved one. */
export function paymentRoutes(
  load: () => Promise<PaymentModule>,
  { canBeCopied = true, more = [] as readonly PageRouter[] } = {},
): Pages {
  const edit = pageOf(load, 'edit');
  return savedRoutes(load, [
    ...more,
    { path: '', loader: edit, ask: askDocument },
    { path: 'history_view/:id', loader: pageOf(load, 'historyView') },
    ...(canBeCopied ? [{ path: ':linkedId', loader: edit, ask: askDocument }] : []),
  ]);
}

/** What the platform makes by itself later can be changed until then. */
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
      { path: 'sign/:id', loader: pageOf(load, 'sign'), ask: askDocument },
      { path: 'view/:id', loader: pageOf(load, 'view') },
    ],
  };
}
