// Which servers the module talks to.

/** Empty for what is no address. */
export function originOf(address: string): string {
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
