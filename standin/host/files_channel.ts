// Plays the phone's opener of files.
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

/** `open` shows the file and gives 0, or one of the failure numbers of docs/host.md. */
export function serveFileOpener(host: MemoryHost, open: (path: string) => number): void {
  host.on('open_file', (method, { file_path }) => {
    if (method !== 'open_file') throw new HostError('unknown_method', 'The file opener has no such method');
    const type = open(String(file_path));
    return JSON.stringify({ type, message: type < 0 ? 'not opened' : 'done' });
  });
}
