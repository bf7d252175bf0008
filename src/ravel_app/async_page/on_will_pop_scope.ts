// The say that a page, its layout and the exit guard have when the customer goes back.
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { routeOf } from '~/toolkit/route_view';
import { nearest, type State } from '~/toolkit/state';

/** A state's link in the chain of states that are asked whether the customer may go back. */
class BackLink {
  inner: BackLink | undefined;
  constructor(private readonly hook: () => boolean | Promise<boolean>) {}

  readonly ask = async (): Promise<boolean> => {
    if (this.inner && !(await this.inner.ask())) return false;
    return this.hook();
  };
}

/**
 * The states of a route that mix this in are asked from the innermost outwards, each after the one inside it agreed.
 * The first refusal keeps the route. A route closed by code asks nobody.
 */
export const OnWillPopScope = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class OnWillPopScope extends Base {
    readonly backLink = new BackLink(() => this.onWillPopScope());
    #unlink = () => {};

    /** True lets the customer go back. It may work first: step back a view, show a message. */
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

/** The outermost link answers for the route. A younger sibling may have taken a link's place before it leaves. */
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
