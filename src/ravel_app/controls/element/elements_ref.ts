// Registry in which a page finds its controls, error blocks and other elements.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { type Kind, nearest, type State } from '~/toolkit/state';

/**
 * Registers all elements inside that have the mixin `ElementRef`, such as form controls. For pages, and for elements
 * whose inner controls the page shouldn't find.
 */
export const ElementsRef = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ElementsRef extends Base {
    /** Elements that are on the page now, in the order in which they were added. */
    readonly elements = new Set<State>();

    findElementsRef<T>(kind: Kind<T>): T[] {
      return [...this.elements].filter((element) => element instanceof (kind as AbstractClass)) as T[];
    }
  }
  return ElementsRef;
});

/** While the element is on the page, it is registered in the nearest `ElementsRef` above it. */
export const ElementRef = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ElementRef extends Base {
    override didChangeDependencies(): void {
      nearest(this, ElementsRef)?.elements.add(this);
      super.didChangeDependencies();
    }

    override dispose(): void {
      nearest(this, ElementsRef)?.elements.delete(this);
      super.dispose();
    }
  }
  return ElementRef;
});
