// The sheet that a control opens from below, over the page.
import type { ComponentChildren } from 'preact';
import { Route } from '~/toolkit/route';
import css from './bottom_sheet.module.css';

type Close<T> = (result?: T) => void;

/**
 * Push it to open the sheet. It ends with what `close` is given, or with nothing when the customer leaves it. `label`
 * is what a screen reader calls it; `look` holds the custom properties of a theme.
 */
export function bottomSheet<T>(
  label: string,
  build: (close: Close<T>) => ComponentChildren,
  look?: Record<string, string>,
): Route<T> {
  const sheet = () => (
    <div class={css.sheet} style={look}>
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
