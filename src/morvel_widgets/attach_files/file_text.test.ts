// How file sizes are shown to customers.
import { expect, test } from 'vitest';
import { sizeText } from './file_text';

test('shows a file’s size in the largest unit that the size exceeds', () => {
  const texts = [0, 999, 1000, 1001, 1_000_000, 2_500_000].map((bytes) => sizeText(bytes));
  expect(texts).toEqual(['', '999 B', '1000 B', '1.0 Kb', '1000.0 Kb', '2.5 Mb']);
  expect(sizeText(2_500_000, 1_000_000)).toBe('1.0 Mb/2.5 Mb');
});
