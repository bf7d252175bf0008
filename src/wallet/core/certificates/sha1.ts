// SHA-1 hashes. The customer sees the hash of a new certificate, and the gateway identifies a customer by the hash of
// their id.

/** Returns the hash in lower-case hexadecimal. */
export async function sha1(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-1', bytes));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
