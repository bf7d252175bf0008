// The wallet's pages by their paths. A page's code and texts are loaded when it is first opened.
import type { PageRouter } from '~/ravel_app/router/page_router';
import { cbrPmRoutes } from './pages/cbr_pm_routes';
import { petitionRoutes } from './pages/petition_routes';

export const routers: readonly PageRouter[] = [
  { path: 'cbr_pm', children: cbrPmRoutes },
  { path: 'petition', children: petitionRoutes },
];
