// Where the phone remembers what a customer has set going, and what it calls the things that are changed.
const prefix = '_undertakings_';

export const undertakingsOf = (customerId: string | undefined) => `${prefix}${customerId}`;

/** With `unsure` only those of which a customer has read that nobody knows their end. */
export const hasUndertakings = (preferences: ReadonlyMap<string, unknown>, { unsure = false } = {}) =>
  [...preferences].some(
    ([name, entries]) => name.startsWith(prefix) && (!unsure || String(entries).includes('"name":"unknown"')),
  );

/** A document whose signature is on its way, or that the bank may have. */
export const documentName = (id: string) => `document ${id}`;
