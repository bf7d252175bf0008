// Simulates how the phone reads SMS codes. The customer always allows this.
import { HostError } from '~/host/host_port';
import type { MemoryHost } from './memory_host';

/**
 * Returns a function that delivers an SMS to the phone. As on a real phone, the module gets only an SMS for which it is
 * already waiting.
 */
export function serveSms(host: MemoryHost): (text: string) => void {
  let answer = (_text: string | null) => {};
  host.on('otp_pellmore', (method) => {
    // A new `receive` ends the previous one.
    answer(null);
    if (method === 'stop') return null;
    if (method !== 'receive')
      throw new HostError('unknown_method', `The channel "otp_pellmore" has no method "${method}"`);
    return new Promise((resolve) => {
      answer = resolve;
    });
  });
  return (text) => answer(text);
}
