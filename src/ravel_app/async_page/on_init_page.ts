// The one-time start of a page.
import { logFailure } from '~/toolkit/log_failure';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import type { State } from '~/toolkit/state';

/**
 * `onInitPage` starts once, when the page knows its route, theme and place: before the first draw. A page with
 * `onBeforeInit` prepares there what its first draw needs, before it too; its `onInitPage` then waits for that to
 * complete, and for the first draw.
 */
export const OnInitPage = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class OnInitPage extends Base {
    #started = false;

    /** Nobody waits for what it returns: a page shows its failures itself. */
    abstract onInitPage(): unknown;

    onBeforeInit?(): unknown;

    override didChangeDependencies(): void {
      super.didChangeDependencies();
      if (this.#started) return;
      this.#started = true;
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
