// Simulates the phone's secure storage. Everything is stored unencrypted, so never use it for real secrets.
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

/** The value null means that the phone can't decrypt the entry any more. */
export function serveSecureStorage(host: MemoryHost, entries: Map<string, string | null>): void {
  host.on('secure_storage', (method, { prefix, key, value }) => {
    switch (method) {
      case 'readAll':
        return { entries: Object.fromEntries([...entries].filter(([name]) => name.startsWith(String(prefix)))) };
      case 'write':
        entries.set(String(key), String(value));
        return null;
      case 'delete':
        entries.delete(String(key));
        return null;
      default:
        throw new HostError('unknown_method', `The channel "secure_storage" has no method "${method}"`);
    }
  });
}
