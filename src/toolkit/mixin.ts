// Mixins: behaviour that several elements share. Elements are instances of `State`. A mixin is a function that takes a
// class and returns an abstract subclass.

// biome-ignore lint/suspicious/noExplicitAny: TypeScript accepts only this parameter list for the base of a mixin
export type AbstractClass<T = object> = abstract new (...args: any[]) => T;

/** The type of an element that has the mixin. */
export type Mixed<M> = M extends (base: never) => AbstractClass<infer T> ? T : never;

/**
 * Makes `state instanceof TheMixin` work: it is true for every object whose class has the mixin, and it narrows the
 * type. Applying the same mixin to a class twice throws an error.
 */
export function mixin<M extends (base: never) => AbstractClass>(
  apply: M,
): M & { [Symbol.hasInstance](value: unknown): value is Mixed<M> } {
  const mark = Symbol(apply.name);
  const marked = (base: AbstractClass) => {
    if (mark in base.prototype) throw new TypeError(`The mixin is already applied to the class ${base.name}`);
    const mixed = apply(base as never);
    Object.defineProperty(mixed.prototype, mark, { value: true });
    return mixed;
  };
  const hasInstance = (value: unknown) => typeof value === 'object' && value !== null && mark in value;
  Object.defineProperty(marked, Symbol.hasInstance, { value: hasInstance });
  return marked as never;
}
