// Bytes survive the port, also those that are more than one call of the encoder takes.
import { expect, test } from 'vitest';
import { fromBase64, toBase64 } from './bytes';

test('every byte of a large file comes back', () => {
  const bytes = Uint8Array.from({ length: 100_001 }, (_, at) => at % 251);
  const text = toBase64(bytes);
  expect(text).toBe(Buffer.from(bytes).toString('base64'));
  expect(Buffer.from(fromBase64(text)).equals(bytes)).toBe(true);
});
