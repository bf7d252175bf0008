// Simulates the folders in which the phone saves files, and its printer.
import { fromBase64 } from '~/host/bytes';
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

/** `files` contains the saved files by path, such as "downloads/report.pdf". */
export function serveFiles(host: MemoryHost, files: Map<string, Uint8Array>): void {
  host.on('files', (method, { name, folder, bytes }) => {
    // The customer closes the print dialog immediately.
    if (method === 'print') return null;
    if (method !== 'save') throw new HostError('unknown_method', `The channel "files" has no method "${method}"`);
    if (/[/\\]/.test(String(name))) throw new HostError('bad_name', 'The name of a file must not contain a folder');
    const wanted = `${folder}/${name}`;
    const isTaken = folder === 'downloads' && files.has(wanted);
    const path = isTaken ? wanted.replace(/(\.[^.]*)?$/, `_${Date.now()}$1`) : wanted;
    files.set(path, fromBase64(String(bytes)));
    return { path };
  });
}
