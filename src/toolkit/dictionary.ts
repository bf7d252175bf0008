// Objects used as maps, with keys that come from outside the module.

/** An object without a prototype, so that "__proto__" and "constructor" are ordinary keys. */
export type Dictionary<T = unknown> = { [key: string]: T };

/** Merges the sources into a new dictionary. Later sources override earlier ones. */
export function dictionary<T = unknown>(...sources: ({ readonly [key: string]: T } | undefined)[]): Dictionary<T> {
  const result: Dictionary<T> = Object.create(null);
  for (const source of sources) {
    for (const key of Object.keys(source ?? {})) result[key] = (source as Dictionary<T>)[key] as T;
  }
  return result;
}
