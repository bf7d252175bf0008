// Reads the fields of a DER-encoded certificate.
import { eachASN1Seq, elementsOf, integer, time } from './der_reader';

export type TbsCertificate = {
  /** The encoded number: 2 means version 3. */
  readonly version: string;
  /** A decimal number. */
  readonly serialNumber: string;
  /** `issuer` and `subject` map object identifiers to values. "2.5.4.3" is the common name. */
  readonly issuer: ReadonlyMap<string, string>;
  readonly subject: ReadonlyMap<string, string>;
  readonly notBefore: Date;
  readonly notAfter: Date;
};

/** Throws a `RangeError` if the data isn't a certificate. */
export function parseTbsCertificate(der: Uint8Array): TbsCertificate {
  const tbs = partOf(der, 0, 0);
  return {
    version: String(integer(partOf(tbs, 0, 0))),
    serialNumber: String(integer(partOf(tbs, 1))),
    issuer: name(partOf(tbs, 3)),
    subject: name(partOf(tbs, 5)),
    notBefore: time(partOf(tbs, 4, 0)),
    notAfter: time(partOf(tbs, 4, 1)),
  };
}

/** Returns the content of a nested element. `path` contains the index of the element at each level. */
function partOf(bytes: Uint8Array, ...path: readonly number[]): Uint8Array {
  return path.reduce((content, index) => {
    const element = elementsOf(content)[index];
    if (!element) throw new RangeError("The DER data isn't a certificate");
    return element.content;
  }, bytes);
}

function name(content: Uint8Array): ReadonlyMap<string, string> {
  const [parts] = eachASN1Seq([{ tag: 0x30, content }]);
  return new Map(parts instanceof Map ? [...parts].map(([type, value]) => [type, String(value)]) : []);
}
