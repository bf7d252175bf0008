// The wallet's own pages, under "cbr_pm/".
import type { PageRouter } from '~/ravel_app/router/page_router';

export const cbrPmRoutes: readonly PageRouter[] = [];
