// What the rows of the wallet's route tables share.
import { type ComponentType, h } from 'preact';
import { layoutOf } from '~/ravel_app/router/layout_resolver';
import type { LayoutInfo, PageFunction } from '~/ravel_app/router/page_router';

/** Brings the code of a page that needs nothing but its route. */
export const page = (load: () => Promise<ComponentType>) => async (): Promise<PageFunction> => {
  const Page = await load();
  return () => h(Page, {});
};

/** The application can give the wallet's dialogs a layout of their own. */
export const dialog: LayoutInfo = {
  layout: (content) => layoutOf('walletDialogLayout', 'dialogLayout')(content),
  popup: true,
};
export const sheet = { layout: 'walletBottomSheet', modal: true };
