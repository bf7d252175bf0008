// The wallet's pages.
import type { PageRouter } from '~/ravel_app/router/page_router';

export const routers: readonly PageRouter[] = [];
