// Plays the phone's secure storage. What it keeps is a plain map, in the clear: never for real secrets.
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

/** An entry that is null can't be decrypted any more. */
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
        throw new HostError('unknown_method', 'The secure storage has no such method');
    }
  });
}
