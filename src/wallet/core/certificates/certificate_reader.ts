// Reads what a certificate says of itself out of its DER encoding.

export type TbsCertificate = {
  /** As it is encoded: 2 stands for version 3. */
  readonly version: string;
  /** In decimal. */
  readonly serialNumber: string;
  /** The parts of the names, by their object identifiers: "2.5.4.3" is the common name. */
  readonly issuer: ReadonlyMap<string, string>;
  readonly subject: ReadonlyMap<string, string>;
  readonly notBefore: Date;
  readonly notAfter: Date;
};

type Element = { readonly tag: number; readonly content: Uint8Array };

/** Texts of other kinds aren't read. */
const decoders = new Map([
  [12, new TextDecoder()],
  [19, new TextDecoder()],
  [30, new TextDecoder('utf-16be')],
]);

/** Fails for anything else than a certificate. */
export function parseTbsCertificate(der: Uint8Array): TbsCertificate {
  const tbs = partOf(der, 0, 0);
  return {
    version: integer(partOf(tbs, 0, 0)),
    serialNumber: integer(partOf(tbs, 1)),
    issuer: name(partOf(tbs, 3)),
    subject: name(partOf(tbs, 5)),
    notBefore: time(partOf(tbs, 4, 0)),
    notAfter: time(partOf(tbs, 4, 1)),
  };
}

function elementsOf(bytes: Uint8Array): Element[] {
  const elements: Element[] = [];
  let position = 0;
  const next = () => {
    const byte = bytes[position++];
    if (byte === undefined) throw new RangeError('The certificate is cut off');
    return byte;
  };
  while (position < bytes.length) {
    const tag = next();
    let length = next();
    if (length > 127) {
      let digits = length - 128;
      for (length = 0; digits > 0; digits--) length = length * 256 + next();
    }
    const end = position + length;
    if (end > bytes.length) throw new RangeError('The certificate is cut off');
    elements.push({ tag, content: bytes.subarray(position, end) });
    position = end;
  }
  return elements;
}

/** The content of the element that the path leads to, from one element to a place among those in it. */
function partOf(bytes: Uint8Array, ...path: readonly number[]): Uint8Array {
  return path.reduce((content, place) => {
    const element = elementsOf(content)[place];
    if (!element) throw new RangeError('This is no certificate');
    return element.content;
  }, bytes);
}

function integer(content: Uint8Array): string {
  return String(content.reduce((value, byte) => value * 256n + BigInt(byte), 0n));
}

function name(content: Uint8Array): Map<string, string> {
  const attributes = elementsOf(content).flatMap((set) => elementsOf(set.content));
  return new Map(
    attributes.flatMap((attribute) => {
      const [type, value] = elementsOf(attribute.content);
      const text = value && decoders.get(value.tag)?.decode(value.content);
      return type && text !== undefined ? [[identifier(type.content), text]] : [];
    }),
  );
}

/** Each number is written in base 128; the first holds two. */
function identifier(content: Uint8Array): string {
  const numbers = [0];
  for (const byte of content) {
    numbers.push((numbers.pop() ?? 0) * 128 + (byte & 127));
    if (byte < 128) numbers.push(0);
  }
  const [first = 0, ...others] = numbers.slice(0, -1);
  const root = Math.min(Math.floor(first / 40), 2);
  return [root, first - root * 40, ...others].join('.');
}

/** As "260131235959Z", or with four digits for the year. */
function time(content: Uint8Array): Date {
  const written = new TextDecoder().decode(content);
  const [, century, year, month, day, hour, minute, second] =
    /^(\d\d)?(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)Z$/.exec(written) ?? [];
  if (!year) throw new RangeError('The certificate has no validity that can be read');
  const full = `${century ?? (year < '50' ? '20' : '19')}${year}`;
  return new Date(`${full}-${month}-${day}T${hour}:${minute}:${second}Z`);
}
