// Texts that are shown beside a file's name.

/** Returns the part after the last dot, or the whole name if there is no dot. */
export function extensionOf(name: string): string {
  return name.slice(name.lastIndexOf('.') + 1);
}

/**
 * Returns the size of a file, such as "2.5 Mb". During the upload of a file over 1000 bytes, the text starts with the
 * uploaded part, as in "1.0 Mb/2.5 Mb". Returns an empty text for size 0, which means that the size is unknown.
 */
export function sizeText(bytes: number, uploaded = bytes): string {
  if (bytes < 1) return '';
  if (bytes <= 1000) return `${bytes} B`;
  const [unit, name] = bytes > 1_000_000 ? [1_000_000, 'Mb'] : [1000, 'Kb'];
  const sizes = [uploaded, bytes].map((each) => `${(each / unit).toFixed(1)} ${name}`);
  return uploaded === bytes ? `${sizes[1]}` : sizes.join('/');
}

const equivalentFormats = new Map([
  ['jpg', 'jpeg'],
  ['jpeg', 'jpg'],
  ['xls', 'xlsx'],
  ['xlsx', 'xls'],
]);

/**
 * Returns an error message if `formats` contains neither the file's format nor an equivalent one. If `formats` is
 * empty, any file is accepted.
 */
export function formatError(name: string, formats: readonly string[]): string | undefined {
  const format = extensionOf(name).toLowerCase();
  if (formats.length === 0 || formats.includes(format) || formats.includes(equivalentFormats.get(format) ?? ''))
    return undefined;
  return `Недопустимый формат файла, разрешенные форматы : ${formats.join(', ')}`;
}
