// The wallet's documents, under "petition/": a group for each kind.
import type { ComponentType } from 'preact';
import type { LayoutGuard, PageRouter } from '~/ravel_app/router/page_router';
import { dialog, page, sheet } from '~/wallet/widgets/route_rows';
import { checkRestrictionsAppGuard } from './petition/check_restrictions_app_guard';
import type { PaymentModule, PaymentPages } from './petition/payment_module';
import { agreementRoutes } from './wallet_issue/routes';

/** The pages of a payment and their texts come together, when the first of them is opened. */
function payment(
  code: string,
  load: () => Promise<PaymentModule>,
  guards: readonly LayoutGuard[],
  { canBeCopied = true, rows = [] as readonly PageRouter[] } = {},
): PageRouter {
  const edit = async () => (await load()).edit;
  return {
    path: code,
    data: { code },
    guards,
    locale: async () => (await load()).texts,
    children: [
      ...rows,
      { path: '', loader: edit },
      { path: 'history_view/:id', loader: async () => (await load()).historyView },
      ...(canBeCopied ? [{ path: ':linkedId', loader: edit }] : []),
      { path: 'edit/:id', loader: edit },
      { path: 'sign/:id', loader: async () => (await load()).sign },
      { path: 'view/:id', loader: async () => (await load()).view },
    ],
  };
}

/** What the platform makes by itself later can be changed until then. */
function plannedTransfer(code: string, load: () => Promise<PaymentPages>): PageRouter {
  const edit = async () => (await load()).edit;
  return {
    path: code,
    data: { code },
    locale: async () => (await load()).texts,
    children: [
      { path: '', loader: edit },
      { path: 'from/:linkedId', loader: edit },
      { path: 'create_exist/:walletId', data: { createExisting: true }, loader: edit },
      { path: 'copy/:linkedId', data: { createNew: true }, loader: edit },
      { path: 'edit/:id', loader: edit },
      { path: 'sign/:id', loader: async () => (await load()).sign },
      { path: 'view/:id', loader: async () => (await load()).view },
    ],
  };
}

/** Most are ordered on a page of their own. What the bank makes of the order is read later, on another. */
function statement(
  code: keyof typeof import('./statements/module').statements,
  order?: () => Promise<ComponentType>,
): PageRouter {
  const pages = async () => (await import('./statements/module')).statements[code];
  return {
    path: code,
    data: { code },
    locale: async () => (await pages()).texts,
    children: [
      ...(order ? [{ path: '', loader: page(order) }] : []),
      { path: 'view/:id', loader: async () => (await pages()).view },
      { path: 'history_view/:id', loader: async () => (await pages()).historyView },
    ],
  };
}

const walletClose = async () => (await import('./wallet_close/module')).walletCloseModule;
const registrationData = async () => (await import('./registration_data/module')).registrationDataModule;
const consents = async () => (await import('./merchant_consents/module')).walletChangeClientAuthModule;
const merchantPayment = async () => (await import('./wallet_c2b_transfer/module')).walletc2bTransferModule;

export const petitionRoutes: readonly PageRouter[] = [
  agreementRoutes,
  payment(
    'wallet_by_phone_transfer',
    async () => (await import('./wallet_by_phone_transfer/module')).walletByPhoneTransferModule,
    [checkRestrictionsAppGuard],
  ),
  payment(
    'wallet_replenishment',
    async () => (await import('./wallet_replenishment/module')).walletReplenishmentModule,
    [],
  ),
  payment('wallet_sell', async () => (await import('./wallet_sell/module')).walletSellModule, [
    checkRestrictionsAppGuard,
  ]),
  payment('wallet_c2b_transfer', merchantPayment, [checkRestrictionsAppGuard], {
    rows: [
      {
        path: 'error',
        layout: sheet,
        loader: page(async () => (await import('./wallet_c2b_transfer/notice')).WalletC2bTransferErrorModalPage),
      },
      { path: 'saveToSign', data: { saveToSign: true }, loader: async () => (await merchantPayment()).edit },
    ],
  }),
  payment(
    'wallet_b2c_refund_transfer',
    async () => (await import('./wallet_b2c_refund_transfer/module')).walletB2CRefundModule,
    [checkRestrictionsAppGuard],
  ),
  plannedTransfer(
    'wallet_set_scheduled',
    async () => (await import('./wallet_planned_transfer/scheduled_module')).walletScheduledTransferModule,
  ),
  plannedTransfer(
    'wallet_set_periodic',
    async () => (await import('./wallet_planned_transfer/periodic_module')).walletPeriodicTransferModule,
  ),
  payment('wallet_b2b_transfer', async () => (await import('./wallet_b2b_transfer/module')).walletB2BTransferModule, [
    checkRestrictionsAppGuard,
  ]),
  payment(
    'wallet_x2g_transfer',
    async () => (await import('./wallet_x2g_transfer/module')).walletX2GTransferModule,
    [checkRestrictionsAppGuard],
    { canBeCopied: false },
  ),
  {
    path: 'wallet_register_transfer',
    guards: [checkRestrictionsAppGuard],
    locale: async () => (await import('./transfer_registry/texts')).registryTexts,
    children: [
      {
        path: 'history_view/:id',
        loader: page(
          async () => (await import('./transfer_registry/registry_payment')).TransferRegistryHistoryViewPage,
        ),
      },
    ],
  },
  {
    path: 'wallet_close',
    locale: async () => (await walletClose()).texts,
    children: [
      { path: '', loader: async () => (await walletClose()).edit },
      { path: ':walletId', loader: async () => (await walletClose()).edit },
      { path: 'edit/:id', loader: async () => (await walletClose()).edit },
      {
        path: 'sign/:id',
        layout: dialog,
        loader: async () => (await walletClose()).sign,
      },
      { path: 'view/:id', loader: async () => (await walletClose()).view },
    ],
  },
  {
    path: 'wallet_change_registration_data',
    locale: async () => (await registrationData()).texts,
    children: [
      {
        path: 'dialog',
        layout: sheet,
        loader: async () => (await registrationData()).dialog,
      },
      { path: ':walletId', loader: async () => (await registrationData()).edit },
      { path: 'edit/:walletId', loader: async () => (await registrationData()).edit },
    ],
  },
  {
    path: 'wallet_change_client_auth',
    locale: async () => (await consents()).texts,
    children: [
      { path: '', loader: async () => (await consents()).edit },
      { path: 'edit', loader: async () => (await consents()).edit },
      { path: 'qr/:qrcId', loader: async () => (await consents()).subscription },
    ],
  },
  statement('wallet_order_notice', async () => (await import('./statements/notice_page')).NoticePage),
  statement('wallet_order_report_account', async () => (await import('./statements/accounts_page')).AccountsPage),
  statement('wallet_order_report_balance', async () => (await import('./statements/balance_page')).BalancePage),
  // Ordered on the page of an operation.
  statement('wallet_order_report'),
];
