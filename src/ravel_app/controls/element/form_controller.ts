// Connects a control to the form value that it edits.
import type { Subscription } from 'rxjs';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

/**
 * For controls that keep their own copy of the form's value, such as the text in a text field. Other controls simply
 * read the `FormControl` in `build`. When the customer changes the value, the control must set `onlyOwner` in the call
 * of `setValue`. Otherwise `emitFromController` would be called with the control's own change.
 */
export const FormController = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class FormController extends Base {
    #changes: Subscription | undefined;

    /** The form value. Must be the same object for as long as the control is on the page. */
    abstract readonly controller: FormControl<unknown>;

    /** Shows a value. Called with the initial value, and with each value that the page sets later. */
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
