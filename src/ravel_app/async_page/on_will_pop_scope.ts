// Lets a page, its layout and the exit guard decide whether the customer can go back.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import { nearest, type State } from '~/toolkit/state';

/** One state in the chain of states that are asked when the customer goes back. */
class BackLink {
  inner: BackLink | undefined;
  constructor(private readonly hook: () => boolean | Promise<boolean>) {}

  readonly ask = async (): Promise<boolean> => {
    if (this.inner && !(await this.inner.ask())) return false;
    return this.hook();
  };
}

/**
 * Asks the state before the customer leaves its route with a back request. If several states of a route have this
 * mixin, the innermost is asked first, and each outer one only if all inner ones have agreed. The first refusal keeps
 * the route open. Nobody is asked when code closes the route.
 */
export const OnWillPopScope = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class OnWillPopScope extends Base {
    readonly backLink = new BackLink(() => this.onWillPopScope());
    #unlink = () => {};

    /**
     * Returns true to let the customer go back. Before it returns, it can do something else, such as show the previous
     * view or a message.
     */
    abstract onWillPopScope(): boolean | Promise<boolean>;

    override didChangeDependencies(): void {
      this.#unlink = join(this, this.backLink);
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
 * link, unless a newer sibling has already taken its place.
 */
function join(state: State, link: BackLink): () => void {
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
