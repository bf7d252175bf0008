// Simulates the phone's contact picker. `pick` returns the contact that the customer chooses, or null.
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

export type Contact = { name: string; phone: string };

export function serveContacts(host: MemoryHost, pick: () => Contact | null | Promise<Contact | null>): void {
  host.on('contacts', (method) => {
    if (method !== 'pick') throw new HostError('unknown_method', `The channel "contacts" has no method "${method}"`);
    return pick();
  });
}
