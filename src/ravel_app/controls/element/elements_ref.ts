// The registry by which a page finds the controls and blocks on it.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { type Kind, nearest, type State } from '~/toolkit/state';

/** For pages, and for elements that keep the controls inside them to themselves. */
export const ElementsRef = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ElementsRef extends Base {
    /** What is on the page now, in the order in which it came. */
    readonly elements = new Set<State>();

    findElementsRef<T>(kind: Kind<T>): T[] {
      return [...this.elements].filter((element) => element instanceof (kind as AbstractClass)) as T[];
    }
  }
  return ElementsRef;
});

/** Is in the nearest registry above it for as long as it is on the page. */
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
