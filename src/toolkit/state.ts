// The base of every element with a state, and the chain by which a state finds those above it.
import { Component, type ComponentChildren, type RefObject } from 'preact';
import { drawReading, stopReading } from './known';
import type { AbstractClass } from './mixin';

/** A place in the tree. It can be kept and used later, in handlers and promises. */
export type Context = State;

/** A class, or a mixin made with `mixin()`. */
export type Kind<T> = { [Symbol.hasInstance](value: unknown): value is T } | AbstractClass<T>;

/**
 * The steps of a state, each parent's before its children's and all before the first draw: construction, `initState`,
 * `didChangeDependencies`, `build`; at the end, children after their parent, `dispose`. A mixin that takes part in a
 * step calls `super`. What `build` reads of the products, the wallet or whatever else is `Known`, the state follows.
 */
export abstract class State<P = object> extends Component<P> {
  /** The state that encloses this one; none for the root. */
  readonly above: State | undefined;
  /** From before `initState` until `dispose`. */
  mounted = false;

  constructor(props: P, context?: { above?: State }) {
    super(props, context);
    this.above = context?.above;
  }

  initState(): void {}

  /** Finds what the state needs of those above it. */
  didChangeDependencies(): void {}

  abstract build(): ComponentChildren;

  /** Where a mixin puts something around what the state builds; the mixin applied last ends outermost. */
  wrap(content: ComponentChildren): ComponentChildren {
    return content;
  }

  dispose(): void {}

  /** Draws the state again, soon; a state that is gone stays as it is. */
  redraw(): void {
    if (this.mounted) this.forceUpdate();
  }

  override componentWillMount(): void {
    this.mounted = true;
    // Preact hands `ref` to a component's props and leaves the rest to it.
    const { ref } = this.props as { ref?: RefObject<State | null> };
    if (ref) ref.current = this;
    this.initState();
    this.didChangeDependencies();
  }

  override componentWillUnmount(): void {
    if (!this.mounted) return;
    this.mounted = false;
    stopReading(this);
    this.dispose();
  }

  override getChildContext(): object {
    return { above: this };
  }

  override render(): ComponentChildren {
    return drawReading(this, () => this.wrap(this.build()));
  }
}

/** The nearest state of this kind around the context, the context itself left out. */
export function nearest<T>(context: Context, kind: Kind<T>): T | undefined {
  for (let state = context.above; state; state = state.above) {
    if (state instanceof (kind as AbstractClass)) return state as T;
  }
  return undefined;
}

/** The outermost state of this kind around the context. */
export function outermost<T>(context: Context, kind: Kind<T>): T | undefined {
  let found: T | undefined;
  for (let state = context.above; state; state = state.above) {
    if (state instanceof (kind as AbstractClass)) found = state as T;
  }
  return found;
}
