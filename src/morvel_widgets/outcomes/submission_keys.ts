// The keys under which the phone stores submissions, one for each customer. They are in a separate file, because the
// module needs nothing else about submissions when it starts.
const prefix = '_submissions_';

export const submissionsKey = (customerId: string | undefined) => `${prefix}${customerId}`;

/**
 * Whether the phone stores a submission of any customer. With `onlyUnknown`, counts only submissions for which the
 * customer has already read that the outcome is unknown.
 */
export const hasStoredSubmissions = (preferences: ReadonlyMap<string, unknown>, { onlyUnknown = false } = {}) =>
  [...preferences].some(
    ([name, entries]) => name.startsWith(prefix) && (!onlyUnknown || String(entries).includes('"name":"unknown"')),
  );
