// Routes of the wallet's documents, under "petition/", with a group for each type.
import type { ComponentType } from 'preact';
import type { PageRouter } from '~/ravel_app/router/page_router';
import { page, sheet } from '~/wallet/widgets/route_rows';
import { payments } from './payments';
import { type Pages, pageOf, plannedRoutes } from './petition/payment_routes';
import { agreementRoutes } from './wallet_issue/routes';

/** Passes the document's code to its pages. */
const petition = (code: string, routes: Pages): PageRouter => ({ path: code, data: { code }, ...routes });

/**
 * Routes of a statement. `order` loads the page on which the customer orders the statement, if it has such a page. The
 * other pages confirm the order, and show its state and its files.
 */
function statement(
  code: keyof typeof import('./statements/module').statements,
  order?: () => Promise<ComponentType>,
): PageRouter {
  const load = async () => (await import('./statements/module')).statements[code];
  return petition(code, {
    locale: pageOf(load, 'texts'),
    children: [
      ...(order ? [{ path: '', loader: page(order) }] : []),
      { path: 'view/:id', loader: pageOf(load, 'view') },
      { path: 'history_view/:id', loader: pageOf(load, 'historyView') },
    ],
  });
}

const walletClose = async () => (await import('./wallet_close/module')).walletCloseModule;
const registrationData = async () => (await import('./registration_data/module')).registrationDataModule;
const consents = async () => (await import('./merchant_consents/module')).walletChangeClientAuthModule;

export const petitionRoutes: readonly PageRouter[] = [
  agreementRoutes,
  ...Object.entries(payments).map(([code, { routes, guards }]) => ({ ...petition(code, routes), guards })),
  petition(
    'wallet_set_scheduled',
    plannedRoutes(
      async () => (await import('./wallet_planned_transfer/scheduled_module')).walletScheduledTransferModule,
    ),
  ),
  petition(
    'wallet_set_periodic',
    plannedRoutes(async () => (await import('./wallet_planned_transfer/periodic_module')).walletPeriodicTransferModule),
  ),
  {
    path: 'wallet_close',
    locale: pageOf(walletClose, 'texts'),
    children: [
      { path: '', loader: pageOf(walletClose, 'edit') },
      { path: ':walletId', loader: pageOf(walletClose, 'edit') },
      { path: 'edit/:id', loader: pageOf(walletClose, 'edit') },
      // Always a plain dialog, even if the application has its own layout for the wallet's dialogs.
      { path: 'sign/:id', layout: { layout: 'dialogLayout', popup: true }, loader: pageOf(walletClose, 'sign') },
      { path: 'view/:id', loader: pageOf(walletClose, 'view') },
    ],
  },
  {
    path: 'wallet_change_registration_data',
    locale: pageOf(registrationData, 'texts'),
    children: [
      { path: 'dialog', layout: sheet, loader: pageOf(registrationData, 'dialog') },
      { path: ':walletId', loader: pageOf(registrationData, 'edit') },
      { path: 'edit/:walletId', loader: pageOf(registrationData, 'edit') },
    ],
  },
  {
    path: 'wallet_change_client_auth',
    locale: pageOf(consents, 'texts'),
    children: [
      { path: '', loader: pageOf(consents, 'edit') },
      { path: 'edit', loader: pageOf(consents, 'edit') },
      { path: 'qr/:qrcId', loader: pageOf(consents, 'subscription') },
    ],
  },
  statement('wallet_order_notice', async () => (await import('./statements/notice_page')).NoticePage),
  statement('wallet_order_report_account', async () => (await import('./statements/accounts_page')).AccountsPage),
  statement('wallet_order_report_balance', async () => (await import('./statements/balance_page')).BalancePage),
  // Customers order this statement on an operation's page, so it has no order page of its own.
  statement('wallet_order_report'),
];
