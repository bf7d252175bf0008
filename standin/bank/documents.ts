// The digital-ruble platform's documents: small XML texts that the module signs with the wallet's key and sends back.
// The bank accepts each document only once, only for its purpose, and only if it is unchanged.
import * as v from 'valibot';
import { fromBase64, toBase64 } from '~/host/bytes';
import { type Bytes, verifyData, verifyDetached } from '~standin/sdk/keys';
import { reject } from './http';
import type { BankState, Customer, Petition } from './state';
import type { TransferRegistry } from './transfer_registries';
import type { WalletChange } from './wallet_services';

/** What a document is about, by the document's kind. */
interface Subjects {
  walletInfo: null;
  history: { startDate: string; endDate: string };
  consents: null;
  /** Id of the request. */
  closedWallets: string;
  possibility: Petition;
  model: Petition;
  management: WalletChange;
  managementModel: WalletChange;
  autoPayments: null;
  statement: Petition;
  /** Id of the auto-payment. */
  cancellation: string;
  cancellationModel: string;
  registry: TransferRegistry;
}
type Kind = keyof Subjects;

export interface PlatformDocument {
  kind: Kind;
  subject: Subjects[Kind];
  customer: Customer;
  xml: string;
}

/** The fields of a request that sends a signed document back. */
export const signedDocument = {
  signature: v.string(),
  xml: v.string(),
  requestId: v.string(),
  messageId: v.string(),
  // Null if the phone doesn't know its certificate's id.
  certUcId: v.nullable(v.string()),
};
type SignedDocument = v.InferOutput<v.ObjectSchema<typeof signedDocument, undefined>>;

/** Creates a document and returns it in base64. `withRecord` adds a digest, which needs a signature of its own. */
export function issueDocument<K extends Kind>(
  bank: BankState,
  customer: Customer,
  kind: K,
  subject: Subjects[K],
  { details = {}, withRecord = false }: { details?: Record<string, unknown>; withRecord?: boolean } = {},
): string {
  const messageId = crypto.randomUUID();
  const xml = writeXml({ messageId, kind, customer, details, withRecord });
  bank.documents.set(messageId, { kind, subject, customer, xml });
  return toBase64(new TextEncoder().encode(xml));
}

/**
 * Invalidates all documents about a petition. Called when the petition was changed, and when its approval starts again.
 */
export function withdrawDocuments(bank: BankState, petition: Petition): void {
  for (const [messageId, { subject }] of bank.documents) if (subject === petition) bank.documents.delete(messageId);
}

/**
 * Accepts a signed document and returns what it is about. Rejects the document unless it is unchanged and signed with
 * the wallet's key.
 */
export async function acceptDocument<K extends Kind>(
  bank: BankState,
  customer: Customer,
  kind: K,
  sent: SignedDocument,
): Promise<Subjects[K]> {
  const certificate = bank.wallets.find((wallet) => wallet.customer === customer)?.certificate;
  if (!certificate || (sent.certUcId !== null && sent.certUcId !== certificate.id))
    reject('I012', 'Сертификат не действует');

  const bytes = await openEnvelope(bank, sent.xml).catch(() => reject('I001', 'Документ не расшифрован'));
  const xml = new TextDecoder().decode(bytes);
  const messageId = elementOf(xml, 'MsgId');
  if (messageId !== sent.messageId || elementOf(xml, 'OprId') !== sent.requestId)
    reject('I002', 'Идентификаторы запроса и документа не совпадают');

  const issued = bank.documents.get(messageId);
  if (issued?.customer !== customer || issued.kind !== kind) return reject('L030', 'Документ устарел');
  const digest = elementOf(xml, 'Sgn');
  if (xml !== withDigest(issued.xml, digest, certificate.fingerprint)) reject('I003', 'Документ изменен');
  const record = elementOf(xml, 'Rcrd');
  const isSigned =
    (await verifyDetached(bytes, decode(sent.signature), certificate.bytes)) &&
    (!record || (await verifyData(decode(record), decode(digest), certificate.bytes)));
  if (!isSigned) reject('I012', 'Подпись неверна');
  // If the same document arrives twice at once, only the first request succeeds.
  if (!bank.documents.delete(messageId)) reject('L030', 'Документ устарел');
  return issued.subject as Subjects[K];
}

/**
 * Decrypts and unpacks a document that was encrypted for the bank. The decrypted data consist of the document's length,
 * in four little-endian bytes, and the document as a zlib stream.
 */
async function openEnvelope(bank: BankState, text: string): Promise<Bytes> {
  const { decrypt } = await bank.authority();
  const content = await decrypt(fromBase64(text));
  const unpacked = new Blob([content.subarray(4)]).stream().pipeThrough(new DecompressionStream('deflate'));
  const bytes = new Uint8Array(await new Response(unpacked).arrayBuffer());
  if (new DataView(content.buffer).getUint32(0, true) !== bytes.length)
    throw new Error("The first four bytes don't match the document's length");
  return bytes;
}

/**
 * Returns the document with the two elements that the module adds: the digest's signature and the key's fingerprint. A
 * document without a digest stays unchanged.
 */
function withDigest(xml: string, digest: string, fingerprint: string): string {
  const key = toBase64(Uint8Array.from(fingerprint.match(/../g) ?? [], (byte) => Number.parseInt(byte, 16)));
  return xml
    .replace('</Rcrd>', `</Rcrd><Sgn>${digest}</Sgn>`)
    .replace('</DLDgst>', `</DLDgst><FngrPrt>${key}</FngrPrt>`);
}

/** Returns an element's content, or an empty string if there is no such element. */
const elementOf = (xml: string, name: string): string => new RegExp(`<${name}>(.*?)</${name}>`).exec(xml)?.[1] ?? '';

function decode(text: string): Bytes {
  try {
    return fromBase64(text);
  } catch {
    return reject('I001', 'Это не base64');
  }
}

interface Content {
  messageId: string;
  kind: Kind;
  customer: Customer;
  details: Record<string, unknown>;
  withRecord: boolean;
}

function writeXml({ messageId, kind, customer, details, withRecord }: Content): string {
  const fields = { PrtcpntId: customer.participantId, WltId: customer.walletId, Nm: customer.name, ...details };
  const body = Object.entries(fields)
    .map(([name, value]) => `<${name}>${escapeXml(String(value ?? ''))}</${name}>`)
    .join('');
  const record = `<DLDgst><Rcrd>${toBase64(new TextEncoder().encode(body))}</Rcrd></DLDgst>`;
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<Msg kind="${kind}">`,
    `<Hdr><MsgId>${messageId}</MsgId><OprId>${crypto.randomUUID()}</OprId></Hdr>`,
    `<Body>${body}</Body>${withRecord ? record : ''}`,
    '</Msg>',
  ].join('\n');
}

const escapeXml = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
