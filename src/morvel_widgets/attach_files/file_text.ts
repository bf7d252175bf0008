// What is written beside a file's name.

/** The part after the last dot; the whole name when there is none. */
export function extensionOf(name: string): string {
  return name.slice(name.lastIndexOf('.') + 1);
}

/** "2.5 Mb"; while only a part has passed, "1.0 Mb/2.5 Mb"; nothing for an unknown size. */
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

/** Why the file isn't one of these formats, such as "pdf"; nothing when it is, or when all are welcome. */
export function formatError(name: string, formats: readonly string[]): string | undefined {
  const format = extensionOf(name).toLowerCase();
  if (formats.length === 0 || formats.includes(format) || formats.includes(sameFormat.get(format) ?? ''))
    return undefined;
  return `Недопустимый формат файла, разрешенные форматы : ${formats.join(', ')}`;
}
