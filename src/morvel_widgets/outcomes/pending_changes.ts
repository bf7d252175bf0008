// Tells pages whether a change at the bank is still running or has an unknown outcome. `thing` is the name of what is
// changed, such as "registry R1".
import { SubmissionTracker } from './submission_tracker';
import { forget, type Submission, serialize, storedSubmissions } from './submissions';

/**
 * Returns the name of a document for `pendingState`, which then says whether a signature for the document may have
 * reached the bank.
 */
export const documentTarget = (id: string) => `document ${id}`;

/**
 * Returns "running" while the thing is being changed. Don't start another change then. Returns "unknown" if the thing
 * may have been changed, and a second attempt could make the customer pay twice. Don't offer such an attempt then.
 * Elements that call this in `build` are redrawn when the result changes.
 */
export function pendingState(thing: string): 'running' | 'unknown' | undefined {
  if (SubmissionTracker.of(thing)) return 'running';
  return unresolvedFor(thing).length > 0 ? 'unknown' : undefined;
}

/**
 * Shows the card about the running change again. Call this on a page that can't start another change for now, so that a
 * customer who has closed the card can read the reason.
 */
export const showPendingCard = (thing: string | undefined): void => SubmissionTracker.of(thing)?.showPendingCard();

/**
 * Call this when the bank has reported the state of the thing. Submissions for which `isOver` returns true no longer
 * prevent other changes.
 */
export function clearResolved(thing: string, isOver: (about: Submission['about']) => boolean): void {
  if (SubmissionTracker.of(thing)) return;
  for (const submission of unresolvedFor(thing)) if (isOver(submission.about)) release(submission);
}

/**
 * Returns the names of all things that submissions of this kind are changing or may have changed. Only includes those
 * where a second attempt could make the customer pay twice.
 */
export const unresolvedThings = (kind: string): string[] =>
  storedSubmissions().flatMap((each) =>
    each.kind === kind && each.changes && isUnresolved(each) ? [each.changes] : [],
  );

/**
 * Returns the submission that may have changed the thing, so that the caller can wait for its outcome. The phone
 * forgets the submission, so the caller has to store it again.
 */
export function claimUnresolved(thing: string): Submission | undefined {
  SubmissionTracker.of(thing)?.stop();
  const [submission] = unresolvedFor(thing);
  if (submission) release(submission);
  return submission;
}

/** Lets other changes start again, and removes the card that says that the outcome is unknown. */
function release(submission: Submission): void {
  forget(submission);
  const isSame = (tracker: SubmissionTracker) => serialize(tracker.submission) === serialize(submission);
  for (const tracker of [...SubmissionTracker.announced].filter(isSame)) tracker.removeCard();
}

const isUnresolved = ({ whileUnknown, outcome }: Submission) =>
  whileUnknown === 'blocked' && (!outcome || outcome.name === 'unknown');
const unresolvedFor = (thing: string) =>
  storedSubmissions().filter((each) => each.changes === thing && isUnresolved(each));
