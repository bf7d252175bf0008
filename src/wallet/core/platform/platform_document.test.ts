// Reads, extends and compresses the platform's documents without changing any other byte.
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { toBase64 } from '~/host/bytes';
import { addFingerprint, addOperationInfo, addSignature, compressWithLength, getRecord } from './platform_document';

test('a compressed document begins with its original length', async () => {
  const document = Uint8Array.from({ length: 1000 }, (_, at) => at % 7);
  const compressed = await compressWithLength(document);
  expect([...compressed.subarray(0, 4)]).toEqual([0xe8, 3, 0, 0]);
  expect(new Uint8Array(inflateSync(compressed.subarray(4)))).toEqual(document);
});

test('adds the signature after each </Rcrd>, and the fingerprint after each </DLDgst>', () => {
  const document = '<rcrd a="1">QQ==</rcrd><Rcrd>Qg==</Rcrd></DLDgst>\u00ff</Rcrd></DLDgst>';
  expect(getRecord(document)).toBe('QQ==');
  expect(addFingerprint(addSignature(document, '$&'), 'F')).toBe(
    '<rcrd a="1">QQ==</rcrd><Rcrd>Qg==</Rcrd><Sgn>$&</Sgn></DLDgst><FngrPrt>F</FngrPrt>\u00ff</Rcrd><Sgn>$&</Sgn></DLDgst><FngrPrt>F</FngrPrt>',
  );
  expect(() => getRecord('<Rcrd>Q\nQ==</Rcrd>')).toThrow('no digest to sign');
});

test('returns the last operation id and the last message id in a document', () => {
  const info = (text: string) => addOperationInfo(toBase64(new TextEncoder().encode(text)));
  expect(info('<OprId>1</OprId>\n<MsgId>я</MsgId><OprId>2</OprId>')).toEqual({ requestId: '2', messageId: 'я' });
  expect(info('<OprId>1\n</OprId>')).toEqual({ requestId: null, messageId: null });
});
