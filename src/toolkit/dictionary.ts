// Objects used as maps, whose keys can come from outside the module.

export type Dictionary<T = unknown> = { [key: string]: T };

/**
 * Merges the sources into a new dictionary. Later sources override earlier ones. The dictionary has no prototype, so
 * that "__proto__" and "constructor" are ordinary keys.
 */
export function dictionary<T = unknown>(...sources: ({ readonly [key: string]: T } | undefined)[]): Dictionary<T> {
  const result: Dictionary<T> = Object.create(null);
  for (const source of sources) {
    for (const key of Object.keys(source ?? {})) result[key] = (source as Dictionary<T>)[key] as T;
  }
  return result;
}
