// Submissions are operations that the customer has started at the bank. The phone stores each submission until the
// customer has read its outcome. So the customer learns the outcome even if the module is reloaded in the meantime.
import * as v from 'valibot';
import { Device } from '~/host/device';
import { SessionService } from '~/morvel_core/session/session_service';
import { Injector } from '~/ravel_app/injector/injector';
import { ChangeSignal } from '~/toolkit/change_signal';
import { submissionsKey } from './submission_keys';

const Outcome = v.object({
  /**
   * "interrupted": the operation was interrupted before anything was sent. "failed": the bank has certainly not carried
   * it out. "unknown": the bank may have carried it out. The phone stores "unknown" only once the customer has closed
   * the message that the outcome is unknown.
   */
  name: v.picklist(['interrupted', 'done', 'failed', 'unknown']),
  reason: v.optional(v.string()),
});
export type Outcome = v.InferOutput<typeof Outcome>;

const Submission = v.object({
  /**
   * Determines how the outcome is looked up. `about` contains the data for the lookup, such as an id. If the kind is
   * "unknown", the outcome can't be looked up.
   */
  kind: v.string(),
  about: v.record(v.string(), v.union([v.string(), v.number()])),
  /**
   * The target of the submission: the name of what is changed, such as "registry R1". Two submissions must not change
   * the same target at the same time.
   */
  changes: v.optional(v.string()),
  /**
   * What happens after the customer has read that the outcome is unknown:
   *
   * - "blocked": the phone keeps the submission, and the module looks up the outcome later. Until it is known, but
   *   for a week at most, the customer can't start the operation again, because they could pay twice.
   * - "retryable": the same, but the customer can start the operation again at once.
   * - Without this property, the phone forgets the submission.
   */
  whileUnknown: v.optional(v.picklist(['blocked', 'retryable'])),
  /**
   * The message after a success. Missing if the submission is only one part of an operation, and has no effect without
   * the other parts.
   */
  done: v.optional(v.string()),
  /** The message if the outcome is unknown. It says where the customer should look before trying again. */
  unknown: v.optional(v.string()),
  /** The outcome, if the phone knows it without asking the bank. */
  outcome: v.optional(Outcome),
});
export type Submission = v.InferOutput<typeof Submission>;

/** Returns the text that the phone stores for a submission. Submissions with the same text count as one. */
export const serialize = (submission: Submission) => JSON.stringify(v.parse(Submission, submission));

/** Redraws elements that show something about stored or pending submissions whenever a submission changes. */
export const submissionsSignal = new ChangeSignal();

/** The current customer's submissions whose outcome is unread or unknown. */
export function storedSubmissions(): readonly Submission[] {
  const { read } = entriesOfCurrent();
  return read().map((text) => v.parse(Submission, JSON.parse(text)));
}

/** Stores a submission on the phone. The returned functions update or remove the stored entry. */
export function storeSubmission(submission: Submission) {
  const { read, write } = entriesOfCurrent();
  let storedText = '';
  const otherEntries = () => read().filter((each) => each !== storedText);
  const change = (now: Submission) => {
    const text = serialize(now);
    write([...otherEntries().filter((each) => each !== text), text]);
    storedText = text;
  };
  change(submission);
  return { change, forget: () => write(otherEntries()) };
}

export function forget(submission: Submission): void {
  const { read, write } = entriesOfCurrent();
  write(read().filter((each) => each !== serialize(submission)));
}

/**
 * Returns functions that read and write the submissions of the customer who is signed in now. The functions keep using
 * this customer's submissions even after another customer has signed in.
 */
function entriesOfCurrent() {
  const device = Injector.get(Device);
  const name = submissionsKey(Injector.get(SessionService).current.customerId);
  return {
    read(): readonly string[] {
      submissionsSignal.track();
      const stored = device.preferences.get(name);
      return Array.isArray(stored) ? stored : [];
    },
    write(entries: readonly string[]): void {
      device.setPreference(name, entries.length > 0 ? entries : null);
      submissionsSignal.notify();
    },
  };
}
