// Reads and extends the platform's XML documents, which are sent as base64. Additions are made to a string with one
// character for each byte, so that all other bytes stay unchanged, whatever the encoding.
import { fromBase64 } from '~/host/bytes';

/** A document and its detached signature by the wallet's key, both in base64. */
export type SignedXml = { readonly xml: string; readonly signature: string };

/** Returns the document's digest in base64. The platform wants a separate signature of this digest. */
export function getRecord(document: string): string {
  const record = /<Rcrd[^>]*>(.+?)<\/Rcrd>/i.exec(document)?.[1];
  if (record === undefined) throw new Error("The platform's document has no digest to sign (element <Rcrd>)");
  return record;
}

export function addSignature(document: string, signature: string): string {
  return document.replaceAll('</Rcrd>', () => `</Rcrd><Sgn>${signature}</Sgn>`);
}

export function addFingerprint(document: string, fingerprint: string): string {
  return document.replaceAll('</DLDgst>', () => `</DLDgst><FngrPrt>${fingerprint}</FngrPrt>`);
}

/** Returns the last operation id and the last message id in the document, or null for an id that the document lacks. */
export function addOperationInfo(xml: string) {
  const text = new TextDecoder().decode(fromBase64(xml));
  const last = (element: string) => [...text.matchAll(new RegExp(`<${element}>(.*?)</${element}>`, 'g'))].at(-1)?.[1];
  return { requestId: last('OprId') ?? null, messageId: last('MsgId') ?? null };
}

/** Compresses the bytes with zlib. The result begins with their original length as a 32-bit little-endian number. */
export async function compressWithLength(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const stream = new Blob([bytes]).stream().pipeThrough(new CompressionStream('deflate'));
  const compressed = new Uint8Array(await new Response(stream).arrayBuffer());
  const result = new Uint8Array(4 + compressed.length);
  new DataView(result.buffer).setUint32(0, bytes.length, true);
  result.set(compressed, 4);
  return result;
}

export function hexToBytes(hex: string): Uint8Array {
  return Uint8Array.from(hex.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
}
