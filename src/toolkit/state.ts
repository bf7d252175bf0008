// The base class of all elements that have a state, and the functions that look up the states above an element.
import { Component, type ComponentChildren, type RefObject } from 'preact';
import { drawTracked, stopTracking } from './change_signal';
import type { AbstractClass } from './mixin';

/**
 * The element from which `nearest` and similar functions look up other states. Event handlers and promises can keep it
 * for later lookups.
 */
export type Context = State;

/** A class, or a mixin made with `mixin()`. */
export type Kind<T> = { [Symbol.hasInstance](value: unknown): value is T } | AbstractClass<T>;

/**
 * An element with a state. Before it is first drawn, these methods run in this order: the constructor, `initState`,
 * `didChangeDependencies`, `build`. `dispose` runs when the element is removed. Each method runs in the parent before
 * its children. A mixin that overrides a method must call `super`.
 *
 * If `build` reads shared data, such as the products or the wallet, the element is redrawn whenever that data changes.
 * A `ChangeSignal` tracks which elements have read the data.
 */
export abstract class State<P = object> extends Component<P> {
  /** The state that encloses this one. Undefined for the root. */
  readonly parentState: State | undefined;
  /** True from the start of `initState` until the start of `dispose`. */
  mounted = false;

  constructor(props: P, context?: { above?: State }) {
    super(props, context);
    this.parentState = context?.above;
  }

  initState(): void {}

  /** Override this to look up what the state needs from the states above it. */
  didChangeDependencies(): void {}

  abstract build(): ComponentChildren;

  /**
   * Lets a mixin put elements around what `build` returns. The elements of the mixin that was applied last are
   * outermost.
   */
  wrap(content: ComponentChildren): ComponentChildren {
    return content;
  }

  dispose(): void {}

  /** Schedules a redraw. Does nothing once the element is removed. */
  redraw(): void {
    if (this.mounted) this.forceUpdate();
  }

  override componentWillMount(): void {
    this.mounted = true;
    // Preact only passes `ref` to a component as a prop; the component must set it itself.
    const { ref } = this.props as { ref?: RefObject<State | null> };
    if (ref) ref.current = this;
    this.initState();
    this.didChangeDependencies();
  }

  override componentWillUnmount(): void {
    if (!this.mounted) return;
    this.mounted = false;
    stopTracking(this);
    this.dispose();
  }

  override getChildContext(): object {
    return { above: this };
  }

  override render(): ComponentChildren {
    return drawTracked(this, () => this.wrap(this.build()));
  }
}

/** Returns the closest state of this kind above `context`, never `context` itself. */
export function nearest<T>(context: Context, kind: Kind<T>): T | undefined {
  for (let state = context.parentState; state; state = state.parentState) {
    if (state instanceof (kind as AbstractClass)) return state as T;
  }
  return undefined;
}

/** Returns the topmost state of this kind above `context`. */
export function outermost<T>(context: Context, kind: Kind<T>): T | undefined {
  let found: T | undefined;
  for (let state = context.parentState; state; state = state.parentState) {
    if (state instanceof (kind as AbstractClass)) found = state as T;
  }
  return found;
}
