// Checks of server addresses.

/** Returns an empty string for an invalid address. */
export function originOf(address: string): string {
  // At startup there is no address yet. Return early then, because an exception would slow down the startup.
  if (address === '') return '';
  try {
    return new URL(address).origin;
  } catch {
    return '';
  }
}

/** Whether requests may go to this server: only over https, or over plain http in development. */
export function isSafeServer(address: string): boolean {
  const origin = originOf(address);
  return origin.startsWith('https:') || (import.meta.env.DEV && origin.startsWith('http:'));
}
