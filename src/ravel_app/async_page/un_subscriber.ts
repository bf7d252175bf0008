// The owner of what a page subscribes to.
import { Subscription } from 'rxjs';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

export const UnSubscriber = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class UnSubscriber extends Base {
    /** Cancelled in the order added when the page is gone; what is added later is cancelled at once. */
    readonly subscriptions = new Subscription();

    override dispose(): void {
      this.subscriptions.unsubscribe();
      super.dispose();
    }
  }
  return UnSubscriber;
});
