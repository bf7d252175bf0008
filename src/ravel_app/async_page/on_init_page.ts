// Calls a page's `onInitPage` when the page starts.
import { logFailure } from '~/toolkit/log_failure';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import type { State } from '~/toolkit/state';

/**
 * Calls `onInitPage` once, before the first render. By then the page can look up its arguments, its theme and its
 * parent elements.
 *
 * If the page also has `onBeforeInit`, that method is called before the first render instead. `onInitPage` is then
 * called after the first render, as soon as `onBeforeInit` has finished.
 */
export const OnInitPage = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class OnInitPage extends Base {
    /** The result is ignored. If it is a promise, the page must handle its errors itself. */
    abstract onInitPage(): unknown;

    onBeforeInit?(): unknown;

    override didChangeDependencies(): void {
      super.didChangeDependencies();
      if (this.onBeforeInit) this.runInit();
      else this.onInitPage();
    }

    /** Can be called again to retry after `onBeforeInit` has failed. */
    async runInit(): Promise<void> {
      try {
        await this.onBeforeInit?.();
        const route = routeOf(this);
        // A closed page is still mounted during its closing animation. Don't call `onInitPage` then.
        if (this.mounted && (!route || route.owner)) this.onInitPage();
      } catch (error) {
        if (!isProgrammingError(error)) throw error;
        logFailure('A page failed in `onBeforeInit` or `onInitPage`', error);
      }
    }
  }
  return OnInitPage;
});

function isProgrammingError(error: unknown): boolean {
  return error instanceof TypeError || error instanceof RangeError || error instanceof ReferenceError;
}
