// Paths of the wallet's requests. Callers write them with "/api", "/wallet" or the configured prefix in front, or
// without any prefix. Each server expects its own prefix.

export function walletPath(path: string, prefix: string, configuredPrefix: string): string {
  const bare = path.replace(configuredPrefix, '').replaceAll('/api/', '/').replaceAll('/wallet/', '/');
  return bare.startsWith(`${prefix}/`) ? bare : prefix + bare;
}
