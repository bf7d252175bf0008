// The routes to the payment to a merchant. The host opens two pages that no other payment has.
import { page, sheet } from '~/wallet/widgets/route_rows';
import { pageOf, paymentRoutes } from '../petition/payment_routes';

const load = async () => (await import('./module')).walletc2bTransferModule;

export const merchantPaymentRoutes = paymentRoutes(load, {
  more: [
    {
      path: 'error',
      layout: sheet,
      loader: page(async () => (await import('./notice')).WalletC2bTransferErrorModalPage),
    },
    { path: 'saveToSign', data: { saveToSign: true }, loader: pageOf(load, 'edit') },
  ],
});
