// Maps whose keys come from outside.

/** Has no prototype: "__proto__" and "constructor" are keys like any other. */
export type Dictionary<T = unknown> = { [key: string]: T };

/** Copies the sources into a new dictionary, later ones winning. */
export function dictionary<T = unknown>(...sources: ({ readonly [key: string]: T } | undefined)[]): Dictionary<T> {
  const result: Dictionary<T> = Object.create(null);
  for (const source of sources) {
    for (const key of Object.keys(source ?? {})) result[key] = (source as Dictionary<T>)[key] as T;
  }
  return result;
}
