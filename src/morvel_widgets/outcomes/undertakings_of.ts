// Where the phone remembers what a customer has set going. Apart from the rest, which isn't needed at the start.
const prefix = '_undertakings_';

export const undertakingsOf = (customerId: string | undefined) => `${prefix}${customerId}`;

/** Whether there is anything to tell; with `unsure`, anything of which a customer has read that nobody knows. */
export const hasUndertakings = (preferences: ReadonlyMap<string, unknown>, { unsure = false } = {}) =>
  [...preferences].some(
    ([name, entries]) => name.startsWith(prefix) && (!unsure || String(entries).includes('"name":"unknown"')),
  );
