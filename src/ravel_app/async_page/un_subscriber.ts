// The owner of what a page subscribes to.
import { Subscription } from 'rxjs';
import { logFailure } from '~/toolkit/log_failure';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

export const UnSubscriber = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class UnSubscriber extends Base {
    /** Cancelled in the order added when the page is gone; what is added later is cancelled at once. */
    readonly subscriptions = new Subscription();

    override dispose(): void {
      try {
        this.subscriptions.unsubscribe();
      } catch (error) {
        // All others are cancelled, and the rest of the page ends as ever.
        logFailure('ERROR', error);
      }
      super.dispose();
    }
  }
  return UnSubscriber;
});
