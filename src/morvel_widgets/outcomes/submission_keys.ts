// The names under which the phone stores submissions. They are in a separate file, because the module needs only the
// names when it starts.
const prefix = '_submissions_';

export const submissionsKey = (customerId: string | undefined) => `${prefix}${customerId}`;

/**
 * Whether any submission is stored. With `onlyUnknown`, only counts submissions whose outcome is unknown, if the
 * customer has already seen the message about that.
 */
export const hasSubmissions = (preferences: ReadonlyMap<string, unknown>, { onlyUnknown = false } = {}) =>
  [...preferences].some(
    ([name, entries]) => name.startsWith(prefix) && (!onlyUnknown || String(entries).includes('"name":"unknown"')),
  );
