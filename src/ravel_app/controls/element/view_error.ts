// What a block of error texts offers to the page that fills it.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { ElementRef } from './elements_ref';

/** The block itself draws `errors`, in an element that screen readers announce when it changes. */
export const ViewError = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ViewError extends ElementRef(Base) {
    /** What the texts belong to: a page scrolls there when the field has no control of its own. */
    node: HTMLElement | null = null;
    readonly nodeRef = (texts: HTMLElement | null): void => {
      this.node = texts?.parentElement ?? null;
    };
    #errors: readonly string[] = [];

    /** The id of the field whose errors the block shows. Without one, or for "common", it shows all others. */
    abstract readonly forKey: string | undefined;

    get errors(): readonly string[] {
      return this.#errors;
    }

    set errors(texts: readonly string[]) {
      this.#errors = texts;
      this.redraw();
    }
  }
  return ViewError;
});
