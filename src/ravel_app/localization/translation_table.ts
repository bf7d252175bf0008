// Finds texts in a loaded table and fills in their placeholders.
import { isJsonObject, type JsonObject } from '~/host/json';

/** The texts of one page, or of the whole application, in one language. */
export class AppLocalizations {
  private readonly cache: Map<string, unknown>;

  constructor(readonly translations: JsonObject) {
    this.cache = new Map(Object.entries(translations));
  }

  /**
   * Returns the value under a key such as "view.title": a text, a nested table, another value or undefined. After
   * "errors." the rest of the key is a single name, even if it contains dots.
   */
  translate(key: string): unknown {
    if (!this.cache.has(key)) this.cache.set(key, this.find(key));
    return this.cache.get(key) ?? undefined;
  }

  private find(key: string): unknown {
    const errors = 'errors.';
    const path = key.startsWith(errors) ? ['errors', key.slice(errors.length)] : key.split('.');
    let found: unknown = this.translations;
    for (const name of path) {
      if (typeof found === 'string') break;
      found = isJsonObject(found) && Object.hasOwn(found, name) ? found[name] : undefined;
    }
    return found;
  }
}

/** Replaces placeholders such as "{name}" by their values. A placeholder without a value stays. */
export function interpolateString(text: string, values: { readonly [name: string]: string | undefined }): string {
  let result = text;
  for (const [placeholder, name = ''] of text.matchAll(/\{(\w+)\}/g)) {
    const value = Object.hasOwn(values, name) ? values[name] : undefined;
    if (value !== undefined) result = result.replaceAll(placeholder, () => value);
  }
  return result;
}
