// Lets a page mark a control as invalid.
import type { ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { ElementRef } from './elements_ref';

/**
 * For controls of form fields. The control's `name` is the id of the field. While `hasError` is true, the control
 * should use the theme settings for "error" and set `aria-invalid` on the node that takes the input.
 */
export const FormElement = mixin(<B extends AbstractClass<State<ThemeKey>>>(Base: B) => {
  abstract class FormElement extends ElementRef(Base) {
    /**
     * The control's root node. The control must pass `nodeRef` to that node as its `ref`, otherwise the page can't
     * scroll to the control.
     */
    node: HTMLElement | null = null;
    readonly nodeRef = (node: HTMLElement | null): void => {
      this.node = node;
    };
    #hasError = false;

    get hasError(): boolean {
      return this.#hasError;
    }

    set hasError(failed: boolean) {
      this.#hasError = failed;
      this.redraw();
    }
  }
  return FormElement;
});
