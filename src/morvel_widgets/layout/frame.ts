// What the frames of pages, dialogs and sheets have in common.
import { Device } from '~/host/device';
import { Injector } from '~/ravel_app/injector/injector';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { afterFrame } from '~/toolkit/after_frame';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import type { State } from '~/toolkit/state';

/**
 * Redraws the frame when its page sets a title. When the on-screen keyboard opens, also scrolls the focused field into
 * view. The browser doesn't do that, because the web view keeps its size when the keyboard opens.
 */
export const Frame = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class Frame extends Base {
    readonly #releases: ((() => void) | undefined)[] = [];

    /** The page's `RouterLayout`. A dialog that is opened from code has none. */
    get routerLayout(): RouterLayout | undefined {
      return RouterLayout.of(this);
    }

    override initState(): void {
      this.#releases.push(
        this.routerLayout?.listen(() => this.redraw()),
        Injector.find(Device)?.onInsets(({ keyboard }) => {
          // Don't scroll when the keyboard closes: the page may just have scrolled to an error in its form.
          if (keyboard === 0 || !routeOf(this)?.isCurrent) return;
          // If the keyboard leaves little space, the whole page scrolls instead of only its blocks. In the next frame,
          // `FormDocumentScaffold` restores the scroll position. So scroll to the field one frame later.
          afterFrame(() => afterFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' })));
        }),
      );
      super.initState();
    }

    /**
     * If the dialog's route has no label, uses the first text in the dialog as its label for screen readers. Call this
     * from the `ref` of the frame's root element at each draw, because the title may be set later.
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
