// The name under which a downloaded file is saved. Servers choose it, so it is outside data.

/** The name in a "content-disposition" header: the extended one first, as browsers do; empty when there is none. */
export function getFileNameByDisposition(disposition: string): string {
  const parameters = new Map<string, string>();
  for (const [, name = '', value = ''] of disposition.matchAll(
    /(?:^|;)\s*([^\s=;"]+)\s*=\s*("(?:[^"\\]|\\.)*"|[^;]*)/g,
  )) {
    parameters.set(name.toLowerCase(), value.trim());
  }
  const extended = parameters.get('filename*')?.replace(/^[^']*'[^']*'/, '');
  const plain = parameters
    .get('filename')
    ?.replace(/^"(.*)"$/s, '$1')
    .replace(/\\(["\\])/g, '$1');
  return decodePercents(extended ?? plain ?? '');
}

function decodePercents(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** Only the last segment of a path, without control characters; never one that stands for a folder. */
export function safeFileName(name: string): string {
  const last =
    name
      .replace(/\p{Cc}/gu, '')
      .split(/[/\\]/)
      .at(-1) ?? '';
  return ['', '.', '..'].includes(last.trim()) ? 'empty' : last;
}
