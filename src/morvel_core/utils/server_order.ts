// Remembers the order in which a server has written an object's keys. JavaScript itself moves keys that are whole
// numbers to the front.
import { isJsonObject, type JsonObject } from '~/host/json';

const orders = new WeakMap<JsonObject, readonly string[]>();

/**
 * Returns an object's entries in the order in which they were written. The object must come from `parseJson`, or be
 * part of such an object.
 */
export function entriesInServerOrder(json: JsonObject): readonly (readonly [string, unknown])[] {
  return (orders.get(json) ?? Object.keys(json)).map((key) => [key, json[key]]);
}

export function parseJson(text: string): unknown {
  const json = JSON.parse(text);
  if (/"\d+"\s*:/.test(text)) keepOrder(json, JSON.parse(prefixKeys(text)));
  return json;
}

/**
 * Puts a letter before each key, so that no key is a whole number. The pattern matches complete strings, so that
 * nothing inside a value is taken for a key.
 */
const prefixKeys = (text: string): string =>
  text.replace(/"([^"\\]*(?:\\.[^"\\]*)*"\s*:?)/g, (whole, rest: string) => (rest.endsWith(':') ? `"k${rest}` : whole));

function keepOrder(json: unknown, prefixed: unknown): void {
  if (Array.isArray(json)) json.forEach((item, index) => void keepOrder(item, (prefixed as unknown[])[index]));
  if (!isJsonObject(json)) return;
  const entries = Object.entries(prefixed as JsonObject).map(([key, value]) => [key.slice(1), value] as const);
  orders.set(
    json,
    entries.map(([key]) => key),
  );
  for (const [key, value] of entries) keepOrder(json[key], value);
}
