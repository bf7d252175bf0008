// Converting bytes to base64 and back, including files that are too long for a single chunk.
import { expect, test } from 'vitest';
import { fromBase64, toBase64 } from './bytes';

test('converts a large file to base64 and back without changing a byte', () => {
  const bytes = Uint8Array.from({ length: 100_001 }, (_, at) => at % 251);
  const text = toBase64(bytes);
  expect(text).toBe(Buffer.from(bytes).toString('base64'));
  expect(Buffer.from(fromBase64(text)).equals(bytes)).toBe(true);
});
