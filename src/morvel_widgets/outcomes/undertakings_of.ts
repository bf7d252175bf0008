// Where the phone remembers what a customer has set going.
const prefix = '_undertakings_';

export const undertakingsOf = (customerId: string | undefined) => `${prefix}${customerId}`;

export const hasUndertakings = (preferences: ReadonlyMap<string, unknown>) =>
  [...preferences.keys()].some((name) => name.startsWith(prefix));
