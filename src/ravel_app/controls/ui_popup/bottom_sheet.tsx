// A sheet that a control opens over the page, at the bottom of the screen.
import type { ComponentChildren } from 'preact';
import { Route } from '~/toolkit/route';
import css from './bottom_sheet.module.css';

type Close<T> = (result?: T) => void;

/**
 * Returns a route that opens the sheet when it is pushed to a navigator. The route's result is the value passed to
 * `close`, or undefined if the customer dismisses the sheet. `label` is the sheet's name for screen readers. `style`
 * contains the custom properties of a theme.
 */
export function bottomSheet<T>(
  label: string,
  build: (close: Close<T>) => ComponentChildren,
  style?: Record<string, string>,
): Route<T> {
  const sheet = () => (
    <div class={css.sheet} style={style}>
      {build((result) => route.close(result))}
    </div>
  );
  const route: Route<T> = new Route(sheet, {
    look: 'sheet',
    barrier: 'rgb(0 0 0 / 54%)',
    onBarrierTap: () => route.close(),
    label,
  });
  return route;
}
