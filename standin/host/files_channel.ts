// Simulates how the phone opens files.
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

/** `open` shows the file and returns 0, or returns one of the error numbers in docs/host.md. */
export function serveFileOpener(host: MemoryHost, open: (path: string) => number): void {
  host.on('open_file', (method, { file_path }) => {
    if (method !== 'open_file')
      throw new HostError('unknown_method', `The channel "open_file" has no method "${method}"`);
    const type = open(String(file_path));
    return JSON.stringify({ type, message: type < 0 ? 'not opened' : 'done' });
  });
}
