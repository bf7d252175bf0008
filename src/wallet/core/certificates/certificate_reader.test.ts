// Reads certificates that were created with another library.
import 'reflect-metadata';
import * as x509 from '@peculiar/x509';
import { expect, test } from 'vitest';
import { ecdsa, keyPair, newKey } from '~standin/sdk/keys';
import { parseTbsCertificate } from './certificate_reader';
import { parseByte } from './der_reader';

test('reads the fields of a certificate whose names use different string types', async () => {
  const name = new x509.Name([
    { '2.5.4.6': [{ printableString: 'RU' }] },
    { '2.5.4.3': [{ bmpString: 'Банк' }] },
    { '2.5.4.10': [{ utf8String: 'a.b.1' }], '1.2.643.100.3': [{ utf8String: '12345678901' }] },
    { '2.5.4.10': [{ utf8String: 'a.b.2' }] },
    { '1.2.840.113549.1.9.1': [{ ia5String: 'bank@bank.example' }] },
  ]);
  const { publicKey, privateKey } = await keyPair(await newKey());
  const certificate = await x509.X509CertificateGenerator.create({
    subject: name,
    issuer: name,
    publicKey,
    signingKey: privateKey,
    signingAlgorithm: ecdsa,
    serialNumber: '00ffffffffffffffff01',
    notBefore: new Date('2026-01-31T14:05:00Z'),
    notAfter: new Date('2051-01-31T23:59:59Z'),
  });
  const der = new Uint8Array(certificate.rawData);
  const parts = new Map([
    ['2.5.4.6', 'RU'],
    ['2.5.4.3', 'Банк'],
    ['2.5.4.10', 'a.b.2'],
    ['1.2.643.100.3', '12345678901'],
  ]);
  expect(parseTbsCertificate(der)).toEqual({
    version: '2',
    serialNumber: String(0xffffffffffffffff01n),
    issuer: parts,
    subject: parts,
    notBefore: new Date('2026-01-31T14:05:00Z'),
    notAfter: new Date('2051-01-31T23:59:59Z'),
  });
  const [tbs, signature] = parseByte(der);
  const validity = [new Date('2026-01-31T14:05:00Z'), new Date('2051-01-31T23:59:59Z')];
  expect(tbs).toEqual([2n, 0xffffffffffffffff01n, parts, validity, parts, [expect.any(String)]]);
  expect(signature).toMatch(/^[\w+/]{40,}=*$/);
  for (const broken of [der.subarray(0, 200), new Uint8Array(), new Uint8Array([0x30, 0x00])]) {
    expect(() => parseTbsCertificate(broken)).toThrow(RangeError);
  }
});

const bytes = (text: string) => Uint8Array.from(text.match(/\w\w/g) ?? [], (byte) => Number.parseInt(byte, 16));

test.each<[string, string, unknown]>([
  ['numbers, booleans and null', '30 0c 0201ff 02020080 0101ff 0500', [-1n, 128n, true, null]],
  ['an object identifier without a value, and an empty list', '30 07 0603550403 3000', []],
  ['object identifiers next to other values', '30 0c 3007 0603550403 0500 020105', [new Map([['2.5.4.3', null]]), 5n]],
  ['two sequences', '3003 020101 3003 020102', [[1n], [2n]]],
  ['no sequence', '020101', []],
])('decodes DER data with %s', (_, der, values) => {
  expect(parseByte(bytes(der))).toEqual(values);
});
