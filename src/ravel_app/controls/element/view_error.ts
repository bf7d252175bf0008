// Lets a page show its error texts in a block.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { ElementRef } from './elements_ref';

/**
 * For blocks that show the page's error texts. The block must draw `errors` itself, in an element whose changes screen
 * readers announce, such as `role="alert"`.
 */
export const ViewError = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ViewError extends ElementRef(Base) {
    /** The parent of the error texts. The page scrolls to this node if the field has no control. */
    node: HTMLElement | null = null;
    readonly nodeRef = (texts: HTMLElement | null): void => {
      this.node = texts?.parentElement ?? null;
    };
    #errors: readonly string[] = [];

    /**
     * Name of the field whose errors the block shows. If unset or "common", the block shows the errors of the whole
     * page, and those of fields without a block.
     */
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
