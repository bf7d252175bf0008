// Lets a page, its layout and the exit guard decide whether the customer can go back.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import { nearest, type State } from '~/toolkit/state';

/** One link in the chain of elements that are asked whether the customer can go back. */
class BackLink {
  inner: BackLink | undefined;
  constructor(private readonly hook: () => boolean | Promise<boolean>) {}

  readonly ask = async (): Promise<boolean> => {
    if (this.inner && !(await this.inner.ask())) return false;
    return this.hook();
  };
}

/**
 * Lets an element prevent the customer from going back. If several elements of a route have this mixin, such as a page
 * and its layout, their `onWillPopScope` methods are called from the innermost element outwards. The first one that
 * returns false keeps the route open, and the remaining ones aren't called. When code closes the route, or when the
 * customer drags a sheet down to close it, none of these methods is called.
 */
export const OnWillPopScope = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class OnWillPopScope extends Base {
    readonly backLink = new BackLink(() => this.onWillPopScope());
    #unlink = () => {};

    /**
     * Returns whether the customer can go back. A method that returns false can do something else first, such as show
     * the previous view or a message.
     */
    abstract onWillPopScope(): boolean | Promise<boolean>;

    override didChangeDependencies(): void {
      this.#unlink = addToChain(this, this.backLink);
      super.didChangeDependencies();
    }

    override dispose(): void {
      this.#unlink();
      super.dispose();
    }
  }
  return OnWillPopScope;
});

/**
 * Adds the link to the chain. The outermost link becomes the route's `backGuard`. The returned function removes the
 * link, unless the link of a newer element has already replaced it.
 */
function addToChain(state: State, link: BackLink): () => void {
  const outer = nearest(state, OnWillPopScope)?.backLink;
  if (outer) {
    outer.inner = link;
    return () => {
      if (outer.inner === link) outer.inner = undefined;
    };
  }
  const route = routeOf(state);
  if (route) route.backGuard = link.ask;
  return () => {
    if (route?.backGuard === link.ask) route.backGuard = undefined;
  };
}
