// The names under which the phone stores undertakings. They have a file of their own, because the start of the module
// needs only these.
const prefix = '_undertakings_';

export const undertakingsOf = (customerId: string | undefined) => `${prefix}${customerId}`;

/**
 * Whether any undertaking is stored. With `unsure`, only those count whose customer has read that the outcome is
 * unknown.
 */
export const hasUndertakings = (preferences: ReadonlyMap<string, unknown>, { unsure = false } = {}) =>
  [...preferences].some(
    ([name, entries]) => name.startsWith(prefix) && (!unsure || String(entries).includes('"name":"unknown"')),
  );
