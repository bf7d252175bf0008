// What the rows of the wallet's route tables share.
import { type ComponentType, h } from 'preact';
import type { PageFunction } from '~/ravel_app/router/page_router';

/** Brings the code of a page that needs nothing but its route. */
export const page = (load: () => Promise<ComponentType>) => async (): Promise<PageFunction> => {
  const Page = await load();
  return () => h(Page, {});
};

export const dialog = { layout: 'dialogLayout', popup: true };
export const sheet = { layout: 'walletBottomSheet', modal: true };
