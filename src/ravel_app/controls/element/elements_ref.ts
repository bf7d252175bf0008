// Registry of the controls and blocks on a page.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { type Kind, nearest, type State } from '~/toolkit/state';

/** Holds the registry. Used by pages, and by elements whose inner controls shouldn't be in the page's registry. */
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

/** Registers the element in the nearest `ElementsRef` above it until the element is removed. */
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
