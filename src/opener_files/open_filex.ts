// Opens a downloaded file in another application of the phone.
import * as v from 'valibot';
import type { HostPort } from '~/host/host_port';

export type ResultType = 'done' | 'fileNotFound' | 'noAppToOpen' | 'permissionDenied' | 'error';
/** `message` is for engineers. */
export type OpenResult = { readonly type: ResultType; readonly message: string };

/** The host's codes for failures. Any other number means `done`. */
const failures = new Map<unknown, ResultType>([
  [-1, 'noAppToOpen'],
  [-2, 'fileNotFound'],
  [-3, 'permissionDenied'],
  [-4, 'error'],
]);

const reply = v.pipe(
  v.string(),
  v.parseJson(),
  v.object({ type: v.nullish(v.pipe(v.number(), v.integer())), message: v.string() }),
);

/** Milliseconds to wait for the reply. The phone may first ask the customer for a permission. */
const TIME_LIMIT = 60_000;

export class OpenFilex {
  constructor(private readonly port: HostPort) {}

  /** Rejects if the call to the host fails or gets no reply in time, or if the reply can't be read. */
  async open(path: string): Promise<OpenResult> {
    const args = { file_path: path, type: null, uti: null };
    const { type, message } = v.parse(
      reply,
      await this.port.call('open_file', 'open_file', args, { timeout: TIME_LIMIT }),
    );
    return { type: failures.get(type) ?? 'done', message };
  }
}
