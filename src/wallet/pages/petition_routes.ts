// The wallet's documents, under "petition/": a group for each kind.
import type { PageRouter } from '~/ravel_app/router/page_router';

export const petitionRoutes: readonly PageRouter[] = [];
