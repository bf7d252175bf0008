// The shell's own routes. The wallet's join the two groups, and stand in their layout.
import { Injector } from '~/ravel_app/injector/injector';
import type { PageRouter } from '~/ravel_app/router/page_router';
import { paymentQrGuard } from './guards/payment_qr_guard';
import { TolmoPage } from './pages/tolmo_page';

/** Services that the wallet's pages need come with the first of these, and are the application's from then on. */
const loader = async () => Injector.createProvider((await import('./late_services')).lateServices);

export const routers: readonly PageRouter[] = [
  { path: '/', redirect: 'summary' },
  { path: 'summary', builder: () => <TolmoPage /> },
  { path: '/payment/qr', guards: [paymentQrGuard] },
  { path: 'cbr_pm', children: [], layout: 'simpleLayout', loader },
  { path: 'petition', children: [], layout: 'simpleLayout', loader },
  {
    path: 'pdf_view',
    layout: 'simpleLayout',
    loader: async () => {
      const { PdfViewPage } = await import('./pages/pdf_view/pdf_view_page');
      return () => <PdfViewPage />;
    },
  },
];
