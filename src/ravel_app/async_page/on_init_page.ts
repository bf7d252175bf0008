// The one-time start of a page.
import { logFailure } from '~/toolkit/log_failure';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import type { State } from '~/toolkit/state';

/**
 * `onInitPage` starts once, before the first draw, when the page knows its route, theme and place. Where a page has
 * `onBeforeInit` too, that method starts then and prepares what the first draw needs. `onInitPage` follows when the
 * preparation is complete and the page is drawn.
 */
export const OnInitPage = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class OnInitPage extends Base {
    /** Nobody waits for what it returns: a page shows its failures itself. */
    abstract onInitPage(): unknown;

    onBeforeInit?(): unknown;

    override didChangeDependencies(): void {
      super.didChangeDependencies();
      if (this.onBeforeInit) this.startPrepared();
      else this.onInitPage();
    }

    /** Call it again for another try when the preparation has failed. */
    async startPrepared(): Promise<void> {
      try {
        await this.onBeforeInit?.();
        const route = routeOf(this);
        // A closed page can be seen going for a moment.
        if (this.mounted && (!route || route.owner)) this.onInitPage();
      } catch (error) {
        if (!isProgrammingError(error)) throw error;
        logFailure('ERROR', error);
      }
    }
  }
  return OnInitPage;
});

function isProgrammingError(error: unknown): boolean {
  return error instanceof TypeError || error instanceof RangeError || error instanceof ReferenceError;
}
