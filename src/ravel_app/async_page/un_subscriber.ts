// Ends an element's subscriptions when the element is removed.
import { Subscription } from 'rxjs';
import { logFailure } from '~/toolkit/log_failure';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

export const UnSubscriber = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class UnSubscriber extends Base {
    /**
     * These subscriptions end on `dispose`, in the order in which they were added. A subscription that is added after
     * `dispose` ends at once.
     */
    readonly subscriptions = new Subscription();

    override dispose(): void {
      try {
        this.subscriptions.unsubscribe();
      } catch (error) {
        // `unsubscribe` has ended all other subscriptions in spite of the error. The error must not stop `dispose`.
        logFailure('Ending the subscriptions of an element failed', error);
      }
      super.dispose();
    }
  }
  return UnSubscriber;
});
