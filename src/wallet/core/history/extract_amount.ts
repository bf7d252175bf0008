// Finds an amount in the search text of the wallet's history.

/**
 * Returns the first number in the text as `amount`, and the text with "|" in place of this number as `rest`. The number
 * may contain spaces and a comma or a point.
 */
export function extractAmount(search: string): { amount?: number; rest: string } {
  const chunks = search
    .replaceAll('|', '  ')
    .replace(/[^\d\s.,]/g, ' ')
    .trim()
    .split(/\s{2,}/);
  const amountOf = (chunk: string) => Number(chunk.replace(/\s/g, '').replaceAll(',', '.') || Number.NaN);
  const found = chunks.find((chunk) => !Number.isNaN(amountOf(chunk)));
  // `found` needs no escaping in the regular expression. It contains only digits, spaces, commas and points, and the
  // pattern "." also matches a point.
  const left = found === undefined ? search : search.replace(new RegExp(`(?<!\\s)\\s*${found}\\s*`), '|');
  const rest = left.replaceAll('||', '|');
  return { ...(found !== undefined && { amount: amountOf(found) }), rest: rest === '|' ? '' : rest };
}
