// The shell's own routes. The wallet adds its routes to the groups `cbr_pm` and `petition`, and these routes get the
// layout of the group, unless they open as a sheet or dialog.
import type { PageRouter } from '~/ravel_app/router/page_router';
import { paymentQrGuard } from './guards/payment_qr_guard';
import { TolmoPage } from './pages/tolmo_page';

export const routers: readonly PageRouter[] = [
  { path: '/', redirect: 'summary' },
  { path: 'summary', builder: () => <TolmoPage /> },
  { path: '/payment/qr', guards: [paymentQrGuard] },
  { path: 'cbr_pm', children: [], layout: 'simpleLayout' },
  { path: 'petition', children: [], layout: 'simpleLayout' },
  {
    path: 'pdf_view',
    layout: 'simpleLayout',
    loader: async () => {
      const { PdfViewPage } = await import('./pages/pdf_view/pdf_view_page');
      return () => <PdfViewPage />;
    },
  },
];
