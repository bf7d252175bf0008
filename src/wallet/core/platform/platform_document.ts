// The platform's XML documents, which travel as base64. The wallet handles them as texts of one character for each
// byte, so that whatever it adds leaves all other bytes as they were, in any encoding.
import { fromBase64 } from '~/host/bytes';

/** A document and its detached signature by the wallet's key, both in base64. */
export type SignedXml = { readonly xml: string; readonly signature: string };

/** What the platform wants signed by itself, in base64. */
export function getRecord(document: string): string {
  const record = /<Rcrd[^>]*>(.+?)<\/Rcrd>/i.exec(document)?.[1];
  if (record === undefined) throw new Error('The platform sent a document without a record to sign');
  return record;
}

export function addSignature(document: string, signature: string): string {
  return document.replaceAll('</Rcrd>', () => `</Rcrd><Sgn>${signature}</Sgn>`);
}

export function addFingerprint(document: string, fingerprint: string): string {
  return document.replaceAll('</DLDgst>', () => `</DLDgst><FngrPrt>${fingerprint}</FngrPrt>`);
}

/** The ids of the operation and of the message, each null when the document has none. */
export function addOperationInfo(xml: string) {
  const text = new TextDecoder().decode(fromBase64(xml));
  const last = (element: string) => [...text.matchAll(new RegExp(`<${element}>(.*?)</${element}>`, 'g'))].at(-1)?.[1];
  return { requestId: last('OprId') ?? null, messageId: last('MsgId') ?? null };
}

/** The length of the bytes, in four bytes of which the lowest comes first, and the bytes as a zlib stream. */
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
