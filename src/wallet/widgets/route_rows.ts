// Loaders and layouts that the wallet's route tables share.
import { type ComponentType, h } from 'preact';
import { layoutOf } from '~/ravel_app/router/layout_resolver';
import type { LayoutInfo, PageFunction } from '~/ravel_app/router/page_router';

/** Loads the code of a page that needs no props. */
export const page = (load: () => Promise<ComponentType>) => async (): Promise<PageFunction> => {
  const Page = await load();
  return () => h(Page, {});
};

/** Opens a page as a dialog. An application can replace the dialog's frame with a layout named "walletDialogLayout". */
export const dialog: LayoutInfo = {
  layout: (content) => layoutOf('walletDialogLayout', 'dialogLayout')(content),
  popup: true,
};
export const sheet = { layout: 'walletBottomSheet', modal: true };
