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
        Injector.find(Platform)?.onInsets(({ keyboard }) => {
          // When it goes, the page may just have scrolled to what is wrong with its form.
          if (keyboard === 0 || !routeOf(this)?.isCurrent) return;
          // What scrolls can have changed with the room, and goes on where it was first.
          afterFrame(() => afterFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' })));
        }),
      );
      super.initState();
    }

    /**
     * Has screen readers call the dialog by the first text in it, unless its route has a label. For the `ref` of the
     * frame's root; anew at each draw, since titles come late.
     */
    nameDialog(root: HTMLElement | null): void {
      const dialog = routeOf(this)?.options.label === undefined && root?.closest('[role=dialog]');
      const text = root?.querySelector<HTMLElement & Partial<HTMLInputElement>>(
        'h1, h2, p, [placeholder], button:not([aria-label])',
      );
      if (dialog && text) dialog.ariaLabel = text.placeholder || text.textContent;
    }

    override dispose(): void {
      for (const release of this.#releases) release?.();
      super.dispose();
    }
  }
  return Frame;
});
