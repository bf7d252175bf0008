// The tie between a control and the form value that it edits.
import type { Subscription } from 'rxjs';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

/**
 * For a control that keeps the value in a form of its own, as a field does its text: others only read it while they are
 * drawn. It starts with `controller.value`, and hears of every value that somebody else sets. What the customer enters
 * it sets itself with `onlyOwner`, so that it doesn't come back.
 */
export const FormController = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class FormController extends Base {
    #changes: Subscription | undefined;

    /** Stays the same for as long as the control is on the page. */
    abstract readonly controller: FormControl<unknown>;

    /** Takes the first value, and then each that somebody else sets, for the control to show. */
    emitFromController(_value: unknown): void {
      this.redraw();
    }

    override initState(): void {
      this.emitFromController(this.controller.value);
      this.#changes = this.controller.addChangeHandler((value) => this.emitFromController(value));
      super.initState();
    }

    override dispose(): void {
      this.#changes?.unsubscribe();
      super.dispose();
    }
  }
  return FormController;
});
