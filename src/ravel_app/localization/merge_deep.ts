// Merges nested tables of texts or settings.
import { isJsonObject, type JsonObject } from '~/host/json';
import { dictionary } from '~/toolkit/dictionary';

/**
 * Merges the tables; later ones override earlier ones. Nested tables are merged too, lists are replaced as a whole.
 * `null` overrides a plain value, but not a nested table. The tables aren't changed, but the result may share nested
 * tables with them.
 */
export function mergeDeep(first: JsonObject, ...others: readonly JsonObject[]): JsonObject {
  return others.reduce(mergeTwo, first);
}

function mergeTwo(first: JsonObject, second: JsonObject): JsonObject {
  if (Object.keys(second).length === 0) return first;
  const result = dictionary(second);
  for (const [key, value] of Object.entries(first)) {
    if (!(key in result)) result[key] = value;
    else if (isJsonObject(value)) {
      const winner = result[key] ?? {};
      if (isJsonObject(winner)) result[key] = mergeTwo(value, winner);
    }
  }
  return result;
}
