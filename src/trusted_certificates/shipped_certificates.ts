// Reads the certificates that are shipped with the app: the certificate authorities of the bank's own servers.
import * as v from 'valibot';
import { fromBase64 } from '~/host/bytes';
import type { HostPort } from '~/host/host_port';

const BEGIN = '-----BEGIN CERTIFICATE-----';
const END = '-----END CERTIFICATE-----';
const TIME_LIMIT = 10_000;

/** Returns each certificate file as PEM text, in the host's order. Doesn't check that the certificates are valid. */
export async function shippedCertificates(port: HostPort): Promise<string[]> {
  const files = await port.call('trusted_certificates', 'readAll', {}, { timeout: TIME_LIMIT });
  return v.parse(v.array(v.string()), files).map((base64) => {
    const text = new TextDecoder().decode(fromBase64(base64));
    return text.startsWith(BEGIN) ? text : `${BEGIN}\n${base64}\n${END}`;
  });
}
