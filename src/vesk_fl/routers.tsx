// The shell's own routes. The wallet's join the two groups, and stand in their layout.
import type { PageRouter } from '~/ravel_app/router/page_router';
import { paymentQrGuard } from './guards/payment_qr_guard';
import { TolmoPage } from './pages/tolmo_page';

export const routers: readonly PageRouter[] = [
  { path: '/', redirect: 'summary' },
  { path: 'summary', builder: () => <TolmoPage /> },
  { path: '/payment/qr', guards: [paymentQrGuard] },
  { path: 'cbr_pm', children: [], layout: 'simpleLayout', data: { withScrolled: true, esiaScrollable: true } },
  { path: 'petition', children: [], layout: 'simpleLayout', data: { withScrolled: true } },
];
