// Reads DER, the binary encoding of certificates and keys.
import { toBase64 } from '~/host/bytes';

export type Element = { readonly tag: number; readonly content: Uint8Array };
/** The decoded content of an element. The keys of a map are object identifiers. */
export type DerValue = bigint | boolean | string | Date | null | readonly DerValue[] | ReadonlyMap<string, DerValue>;

/** Splits the data into its top-level elements. Nested elements stay encoded. */
export function elementsOf(bytes: Uint8Array): Element[] {
  const elements: Element[] = [];
  let position = 0;
  const next = () => {
    const byte = bytes[position++];
    if (byte === undefined) throw new RangeError('The DER data is incomplete');
    return byte;
  };
  while (position < bytes.length) {
    const tag = next();
    let length = next();
    if (length > 127) {
      let lengthBytes = length - 128;
      for (length = 0; lengthBytes > 0; lengthBytes--) length = length * 256 + next();
    }
    const end = position + length;
    if (end > bytes.length) throw new RangeError('The DER data is incomplete');
    elements.push({ tag, content: bytes.subarray(position, end) });
    position = end;
  }
  return elements;
}

export function integer(content: Uint8Array): bigint {
  const value = content.reduce((sum, byte) => sum * 256n + BigInt(byte), 0n);
  return BigInt.asIntN(content.length * 8, value);
}

/**
 * Decodes an object identifier, such as "2.5.4.3". Its numbers are encoded in base 128, with the first two combined
 * into one.
 */
export function identifier(content: Uint8Array): string {
  const numbers = [0];
  for (const byte of content) {
    numbers.push((numbers.pop() ?? 0) * 128 + (byte & 127));
    if (byte < 128) numbers.push(0);
  }
  const [first = 0, ...others] = numbers.slice(0, -1);
  const root = Math.min(Math.floor(first / 40), 2);
  return [root, first - root * 40, ...others].join('.');
}

/** Parses a time such as "260131235959Z". The year has two or four digits. */
export function time(content: Uint8Array): Date {
  const text = new TextDecoder().decode(content);
  const [, century, year, month, day, hour, minute, second] =
    /^(\d\d)?(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)Z$/.exec(text) ?? [];
  if (!year) throw new RangeError('The DER data contains a time in an unknown format');
  const fullYear = `${century ?? (year < '50' ? '20' : '19')}${year}`;
  return new Date(`${fullYear}-${month}-${day}T${hour}:${minute}:${second}Z`);
}

const utf8 = (content: Uint8Array) => new TextDecoder().decode(content);
const valuesIn = (content: Uint8Array) => eachASN1Seq(elementsOf(content));

/** Decoders by tag. Elements with other tags are skipped, except for object identifiers. */
const decoders = new Map<number, (content: Uint8Array) => DerValue>([
  [1, ([value]) => value !== 0],
  [2, integer],
  // A bit string. Its first byte is the number of unused bits and stays in the result.
  [3, (content) => toBase64(content)],
  [5, () => null],
  [12, utf8],
  [19, utf8],
  [23, time],
  [24, time],
  [30, (content) => new TextDecoder('utf-16be').decode(content)],
  [0x30, valuesIn],
  [0x31, valuesIn],
  // These two tags wrap the version and the extensions of a certificate.
  [0xa0, (content) => valuesIn(content)[0] ?? []],
  [0xa3, (content) => valuesIn(content)[0] ?? []],
]);

/**
 * Decodes the elements. An object identifier and the value after it become a map. A list that contains only maps
 * becomes one map, in which the last value of a repeated identifier wins. Empty lists are skipped.
 */
export function eachASN1Seq(elements: readonly Element[]): DerValue[] {
  const values: DerValue[] = [];
  let key: string | undefined;
  for (const { tag, content } of elements) {
    if (tag === 6) key = identifier(content);
    const value = decoders.get(tag)?.(content);
    if (value === undefined || (Array.isArray(value) && value.length === 0)) continue;
    if (key !== undefined) values.push(new Map([[key, value]]));
    else if (Array.isArray(value) && value.every((each) => each instanceof Map)) {
      values.push(new Map(value.flatMap((map) => [...map])));
    } else values.push(value);
    key = undefined;
  }
  return values;
}

/**
 * Decodes DER data that consists of sequences. If there is only one sequence, returns its values. Otherwise returns a
 * list that contains the values of each sequence as a list of their own.
 */
export function parseByte(der: Uint8Array): readonly DerValue[] {
  const elements = elementsOf(der);
  const lists = elements.filter(({ tag }) => tag === 0x30).map(({ content }) => valuesIn(content));
  return elements.length === 1 ? (lists[0] ?? []) : lists;
}
