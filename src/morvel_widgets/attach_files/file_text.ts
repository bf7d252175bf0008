// Texts that are shown beside a file's name.

/** Returns the part after the last dot, or the whole name if there is no dot. */
export function extensionOf(name: string): string {
  return name.slice(name.lastIndexOf('.') + 1);
}

/**
 * Returns "2.5 Mb", for example, or "1.0 Mb/2.5 Mb" while the file is being uploaded. For size 0, which means unknown,
 * the text is empty.
 */
export function sizeText(bytes: number, passed = bytes): string {
  if (bytes < 1) return '';
  if (bytes <= 1000) return `${bytes} B`;
  const [unit, name] = bytes > 1_000_000 ? [1_000_000, 'Mb'] : [1000, 'Kb'];
  const written = [passed, bytes].map((each) => `${(each / unit).toFixed(1)} ${name}`);
  return passed === bytes ? `${written[1]}` : written.join('/');
}

const sameFormat = new Map([
  ['jpg', 'jpeg'],
  ['jpeg', 'jpg'],
  ['xls', 'xlsx'],
  ['xlsx', 'xls'],
]);

/**
 * Returns an error message if the file has none of these formats, such as "pdf". Without formats, any file is accepted.
 */
export function formatError(name: string, formats: readonly string[]): string | undefined {
  const format = extensionOf(name).toLowerCase();
  if (formats.length === 0 || formats.includes(format) || formats.includes(sameFormat.get(format) ?? ''))
    return undefined;
  return `Недопустимый формат файла, разрешенные форматы : ${formats.join(', ')}`;
}
