// Finds an amount in what the customer types into the history's search.

/** The first number, written with blanks and a comma or a point, and the rest of the text with "|" in its place. */
export function extractAmount(search: string): { amount?: number; rest: string } {
  const chunks = search
    .replaceAll('|', '  ')
    .replace(/[^\d\s.,]/g, ' ')
    .trim()
    .split(/\s{2,}/);
  const amountOf = (chunk: string) => Number(chunk.replace(/\s/g, '').replaceAll(',', '.') || Number.NaN);
  const found = chunks.find((chunk) => !Number.isNaN(amountOf(chunk)));
  // A chunk consists of digits, blanks, commas and points: of these only the last means more than itself, any sign.
  const left = found === undefined ? search : search.replace(new RegExp(`(?<!\\s)\\s*${found}\\s*`), '|');
  const rest = left.replaceAll('||', '|');
  return { ...(found !== undefined && { amount: amountOf(found) }), rest: rest === '|' ? '' : rest };
}
