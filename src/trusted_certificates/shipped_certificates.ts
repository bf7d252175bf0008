// The certificate files that the app ships for the bank's servers.
import * as v from 'valibot';
import { fromBase64 } from '~/host/bytes';
import type { HostPort } from '~/host/host_port';

const BEGIN = '-----BEGIN CERTIFICATE-----';
const END = '-----END CERTIFICATE-----';
const TIME_LIMIT = 10_000;

/** Each file as PEM text, in the app's order. Whether they are sound certificates shows when the host uses them. */
export async function shippedCertificates(port: HostPort): Promise<string[]> {
  const files = await port.call('trusted_certificates', 'readAll', {}, { timeout: TIME_LIMIT });
  return v.parse(v.array(v.string()), files).map((base64) => {
    const text = new TextDecoder().decode(fromBase64(base64));
    return text.startsWith(BEGIN) ? text : `${BEGIN}\n${base64}\n${END}`;
  });
}
