// Dialogs and sheets that pages open from code, without a place in the route table.
import type { ComponentChildren } from 'preact';
import type { LayoutFunction } from '~/ravel_app/app/app_module';
import { L10nInfo } from '~/ravel_app/localization/page_texts';
import { layoutOf } from '~/ravel_app/router/layout_resolver';
import { modalOptions } from '~/ravel_app/router/modal_options';
import type { Dictionary } from '~/toolkit/dictionary';
import { Route } from '~/toolkit/route';
import type { Context } from '~/toolkit/state';

type Options = {
  /** By which others can tell the dialog's route. */
  arguments?: Dictionary;
  /** A dialog in the middle, or a sheet from below; then the layout must be a sheet's. */
  kind?: 'popup' | 'modal';
  /** A layout, or the name of one of the application's. */
  layout?: string | LayoutFunction;
  /** Whether a tap beside the dialog closes it. */
  dismissible?: boolean;
  /** What a screen reader calls it. */
  label?: string;
};

/**
 * Push it to open the dialog. It finds the texts that its opener finds, and ends with what `close` is given, or with
 * nothing when the customer leaves it.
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
