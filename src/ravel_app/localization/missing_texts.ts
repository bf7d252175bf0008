// Keys that no table has a text for. The customer would read the key itself, so while developing each is reported.

/** Those reported so far. Page tests fail when there are any. */
export const missingTexts = new Set<string>();

/** Gives the key, to be shown in place of its text. */
export function withoutText(key: string): string {
  if (import.meta.env.DEV && !missingTexts.has(key)) {
    missingTexts.add(key);
    console.error(`No text for "${key}"`);
  }
  return key;
}
