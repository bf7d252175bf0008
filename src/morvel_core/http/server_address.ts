// Which servers the module talks to.

/** Empty for what is no address. */
export function originOf(address: string): string {
  // None is known at the start, which an exception would slow down.
  if (address === '') return '';
  try {
    return new URL(address).origin;
  } catch {
    return '';
  }
}

/** Plain http is for development only. */
export function isSafeServer(address: string): boolean {
  const origin = originOf(address);
  return origin.startsWith('https:') || (import.meta.env.DEV && origin.startsWith('http:'));
}
