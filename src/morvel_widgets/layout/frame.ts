// What the frames of pages, dialogs and sheets have in common.
import { Platform } from '~/host/platform';
import { Injector } from '~/ravel_app/injector/injector';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { afterFrame } from '~/toolkit/after_frame';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import type { State } from '~/toolkit/state';

/**
 * Draws the frame again when its page sets a title, and scrolls the field with the focus into sight when the on-screen
 * keyboard has taken its room. The browser doesn't: for it the keyboard changes nothing.
 */
export const Frame = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class Frame extends Base {
    readonly #releases: ((() => void) | undefined)[] = [];

    /** The page's host; a dialog opened from code has none. */
    get host(): RouterLayout | undefined {
      return RouterLayout.of(this);
    }

    override initState(): void {
      this.#releases.push(
        this.host?.listen(() => this.redraw()),
        Injector.find(Platform)?.onInsets(() => {
          if (routeOf(this)?.isCurrent) afterFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' }));
        }),
      );
      super.initState();
    }

    override dispose(): void {
      for (const release of this.#releases) release?.();
      super.dispose();
    }
  }
  return Frame;
});

let names = 0;

/**
 * Has screen readers call the dialog around the frame by its first heading, or its first text. A dialog with a label of
 * its own keeps that. For a `ref` that is new at each draw, since titles come late.
 */
export function nameDialog(frame: HTMLElement | null): void {
  const dialog = frame?.closest('[role=dialog]:not([aria-label])');
  const name = frame?.querySelector('h1, h2, p');
  if (!dialog || !name) return;
  name.id ||= `dialog-name-${++names}`;
  dialog.setAttribute('aria-labelledby', name.id);
}
