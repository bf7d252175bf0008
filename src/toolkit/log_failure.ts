// Logs failures. Use this instead of `console` for all errors that may contain the customer's data. A release build
// logs what kind of failure it is, but no values, because others can read the phone's log. A value that couldn't be
// parsed may be a passport number.

export function logFailure(what: string, failure: unknown): void {
  if (import.meta.env.DEV) console.warn(what, failure);
  else console.warn(`${what}: ${describe(failure)}`);
}

/** Logs that a page couldn't be opened. Pass this to `catch` when you open a page without `await`. */
export const logNavigationFailure = (failure: unknown): void => logFailure('The page was not opened', failure);

type FailureDetails = {
  readonly name?: string;
  readonly code?: unknown;
  readonly issues?: readonly Issue[];
  readonly stack?: string;
};
type Issue = { readonly expected?: string | null; readonly path?: readonly { readonly key: unknown }[] };

function describe(failure: unknown): string {
  if (Array.isArray(failure)) return `[${failure.map((each: FailureDetails) => each?.code).join(', ')}]`;
  if (typeof failure !== 'object' || failure === null) return typeof failure;
  const { name = 'Object', code, issues, stack = '' }: FailureDetails = failure;
  if (issues)
    return `${name} ${issues.map(({ path = [], expected }) => `"${keys(path)}" should be ${expected}`).join(', ')}`;
  if (code !== undefined) return `${name} ${code}`;
  // Leave out the first lines of the stack. They repeat the message, which may contain the customer's data.
  const calls = stack.split('\n').filter((line) => /^\s+at /.test(line));
  return [name, ...calls.slice(0, 8)].join('\n');
}

const keys = (path: NonNullable<Issue['path']>) => path.map(({ key }) => key).join('.');
