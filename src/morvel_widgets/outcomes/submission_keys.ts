// The names under which the phone stores submissions. They have a file of their own, because the start of the module
// needs only these.
const prefix = '_submissions_';

export const submissionsKey = (customerId: string | undefined) => `${prefix}${customerId}`;

/**
 * Whether any submission is stored. With `unsure`, only those count whose customer has read that the outcome is
 * unknown.
 */
export const hasSubmissions = (preferences: ReadonlyMap<string, unknown>, { unsure = false } = {}) =>
  [...preferences].some(
    ([name, entries]) => name.startsWith(prefix) && (!unsure || String(entries).includes('"name":"unknown"')),
  );
