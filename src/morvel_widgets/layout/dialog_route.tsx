// Dialogs and sheets that pages open from code, without a row in the route table.
import type { ComponentChildren } from 'preact';
import type { LayoutFunction } from '~/ravel_app/app/app_module';
import { L10nInfo } from '~/ravel_app/localization/page_texts';
import { layoutOf } from '~/ravel_app/router/layout_resolver';
import { modalOptions } from '~/ravel_app/router/modal_options';
import type { Dictionary } from '~/toolkit/dictionary';
import { Route } from '~/toolkit/route';
import type { Context } from '~/toolkit/state';

type Options = {
  /** The route's arguments, by which other code can recognize the dialog. */
  arguments?: Dictionary;
  /**
   * "popup" is a dialog in the middle of the screen, "modal" a sheet at its lower edge. A sheet needs a layout made for
   * sheets.
   */
  kind?: 'popup' | 'modal';
  /** A layout, or the name of one of the application's layouts. */
  layout?: string | LayoutFunction;
  /** Whether a tap outside the dialog closes it. */
  dismissible?: boolean;
  /** Label for screen readers. */
  label?: string;
};

/**
 * Creates the route of a dialog, which opens when the route is pushed. The dialog has access to the same texts as its
 * opener. The push resolves with the value passed to `close`, or with undefined if the customer leaves the dialog.
 */
export function dialogRoute<T>(
  opener: Context,
  build: (close: (result?: T) => void) => ComponentChildren,
  { kind = 'popup', layout = 'dialogLayout', dismissible = false, ...options }: Options = {},
): Route<T> {
  const wrap = typeof layout === 'string' ? layoutOf(layout) : layout;
  const route: Route<T> = new Route(
    () => <L10nInfo parentContext={opener}>{wrap(build((result) => route.close(result)))}</L10nInfo>,
    { ...modalOptions(kind, dismissible), ...options },
  );
  return route;
}
