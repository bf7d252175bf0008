// The wallet's documents, under "petition/": a group for each kind.
import type { LayoutGuard, PageRouter } from '~/ravel_app/router/page_router';
import { checkRestrictionsAppGuard } from './petition/check_restrictions_app_guard';
import type { PaymentModule } from './petition/payment_module';

/** The pages of a payment and their texts come together, when the first of them is opened. */
function payment(code: string, load: () => Promise<PaymentModule>, guards: readonly LayoutGuard[]): PageRouter {
  const edit = async () => (await load()).edit;
  return {
    path: code,
    data: { code },
    guards,
    locale: async () => (await load()).texts,
    children: [
      { path: '', loader: edit },
      { path: 'history_view/:id', loader: async () => (await load()).historyView },
      { path: ':linkedId', loader: edit },
      { path: 'edit/:id', loader: edit },
      { path: 'sign/:id', loader: async () => (await load()).sign },
      { path: 'view/:id', loader: async () => (await load()).view },
    ],
  };
}

export const petitionRoutes: readonly PageRouter[] = [
  payment(
    'wallet_by_phone_transfer',
    async () => (await import('./wallet_by_phone_transfer/module')).walletByPhoneTransferModule,
    [checkRestrictionsAppGuard],
  ),
  payment('wallet_b2b_transfer', async () => (await import('./wallet_b2b_transfer/module')).walletB2BTransferModule, [
    checkRestrictionsAppGuard,
  ]),
];
