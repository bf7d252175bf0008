// What a page needs of a control to show that its field has failed.
import type { ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { ElementRef } from './elements_ref';

/**
 * The control answers for the form field named by its `name`. While `hasError` is true it looks failed, with the themes
 * for "error", and what takes the input has `aria-invalid`.
 */
export const FormElement = mixin(<B extends AbstractClass<State<ThemeKey>>>(Base: B) => {
  abstract class FormElement extends ElementRef(Base) {
    /** The control's outermost node, if the control gives it: a page scrolls only to those that do. */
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
