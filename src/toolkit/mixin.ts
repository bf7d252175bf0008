// Mixins: behaviour that several states share, as functions from a class to an abstract class.

// biome-ignore lint/suspicious/noExplicitAny: TypeScript accepts only this parameter list for the base of a mixin
export type AbstractClass<T = object> = abstract new (...args: any[]) => T;

/** What a mixin adds to the states it is applied to. */
export type Mixed<M> = M extends (base: never) => AbstractClass<infer T> ? T : never;

/**
 * Makes `state instanceof TheMixin` work: true for every object whose class the mixin was applied to, and the type is
 * narrowed to what the mixin adds. Applying it twice in one chain is a mistake that this reports.
 */
export function mixin<M extends (base: never) => AbstractClass>(
  apply: M,
): M & { [Symbol.hasInstance](value: unknown): value is Mixed<M> } {
  const mark = Symbol(apply.name);
  const marked = (base: AbstractClass) => {
    if (mark in base.prototype) throw new TypeError(`${base.name} has this mixin already`);
    const mixed = apply(base as never);
    Object.defineProperty(mixed.prototype, mark, { value: true });
    return mixed;
  };
  const hasInstance = (value: unknown) => typeof value === 'object' && value !== null && mark in value;
  Object.defineProperty(marked, Symbol.hasInstance, { value: hasInstance });
  return marked as never;
}
