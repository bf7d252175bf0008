// The one way to write a failure into the log. A release says its kind and its place, never a value: others than the
// customer can read the log of a phone, and what could not be read may be a passport number.

export function logFailure(what: string, failure: unknown): void {
  if (import.meta.env.DEV) console.warn(what, failure);
  else console.warn(`${what}: ${describe(failure)}`);
}

/** For a page that nobody waits for. */
export const notOpened = (failure: unknown): void => logFailure('The page was not opened', failure);

type Known = {
  readonly name?: string;
  readonly code?: unknown;
  readonly issues?: readonly Issue[];
  readonly stack?: string;
};
type Issue = { readonly expected?: string | null; readonly path?: readonly { readonly key: unknown }[] };

function describe(failure: unknown): string {
  if (Array.isArray(failure)) return `[${failure.map((each: Known) => each?.code).join(', ')}]`;
  if (typeof failure !== 'object' || failure === null) return typeof failure;
  const { name = 'Object', code, issues, stack = '' }: Known = failure;
  if (issues)
    return `${name} ${issues.map(({ path = [], expected }) => `"${keys(path)}" is no ${expected}`).join(', ')}`;
  if (code !== undefined) return `${name} ${code}`;
  // The lines before the calls are the message.
  const calls = stack.split('\n').filter((line) => /^\s+at /.test(line));
  return [name, ...calls.slice(0, 8)].join('\n');
}

const keys = (path: NonNullable<Issue['path']>) => path.map(({ key }) => key).join('.');
