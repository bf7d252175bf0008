// Plays the phone's reader of SMS codes, and a customer who always agrees to have the SMS read.
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

/** The result delivers an SMS to the phone. As on a phone, the module gets it only if it waits for one already. */
export function serveSms(host: MemoryHost): (text: string) => void {
  let answer = (_text: string | null) => {};
  host.on('otp_pellmore', (method) => {
    // A new wait takes the place of the old one.
    answer(null);
    if (method === 'stop') return null;
    if (method !== 'receive') throw new HostError('unknown_method', 'The SMS reader has no such method');
    return new Promise((resolve) => {
      answer = resolve;
    });
  });
  return (text) => answer(text);
}
