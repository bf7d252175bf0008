// Tells pages whether a change at the bank is still running, or whether its outcome is unknown. `thing` is the name of
// what is changed, such as "registry R1".
import { SubmissionTracker } from './submission_tracker';
import { forget, type Submission, serialize, storedSubmissions } from './submissions';

/** Returns the `thing` for a document. Signing the document counts as changing it. */
export const documentTarget = (id: string) => `document ${id}`;

/**
 * Returns "running" while the thing is being changed. Don't start another change then. Returns "unknown" if it is
 * unknown whether the last change was carried out, and the customer could pay twice by repeating it. Don't offer to
 * repeat the change then. Elements that call this in `build` are redrawn when the result changes.
 */
export function pendingState(thing: string): 'running' | 'unknown' | undefined {
  if (SubmissionTracker.of(thing)) return 'running';
  return unresolvedFor(thing).length > 0 ? 'unknown' : undefined;
}

/**
 * Shows the card about the running change again. Call this on a page that can't start another change for now. A
 * customer who has closed the card can then read the reason again.
 */
export const showPendingCard = (thing: string | undefined): void => SubmissionTracker.of(thing)?.showPendingCard();

/**
 * Call this when the bank has reported the state of the thing. `isOver` gets the `about` of each submission whose
 * outcome was unknown, and returns whether the reported state shows its outcome. Such a submission no longer prevents
 * other changes.
 */
export function clearResolved(thing: string, isOver: (about: Submission['about']) => boolean): void {
  if (SubmissionTracker.of(thing)) return;
  for (const submission of unresolvedFor(thing)) if (isOver(submission.about)) release(submission);
}

/**
 * Returns the names of all things that submissions of this kind are changing or may have changed. Includes only things
 * for which the customer could pay twice by repeating the change.
 */
export const unresolvedThings = (kind: string): string[] =>
  storedSubmissions().flatMap((each) =>
    each.kind === kind && each.changes && isUnresolved(each) ? [each.changes] : [],
  );

/**
 * Returns the submission that may have changed the thing, so that the caller can wait for its outcome. If the module is
 * already looking up the outcome, that lookup stops. The phone forgets the submission, so the caller has to store it
 * again.
 */
export function claimUnresolved(thing: string): Submission | undefined {
  SubmissionTracker.of(thing)?.stop();
  const [submission] = unresolvedFor(thing);
  if (submission) release(submission);
  return submission;
}

/**
 * Forgets the submission, so that the thing can be changed again, and removes the card that says that the outcome is
 * unknown.
 */
function release(submission: Submission): void {
  forget(submission);
  const isSame = (tracker: SubmissionTracker) => serialize(tracker.submission) === serialize(submission);
  for (const tracker of [...SubmissionTracker.announced].filter(isSame)) tracker.removeCard();
}

const isUnresolved = ({ whileUnknown, outcome }: Submission) =>
  whileUnknown === 'blocked' && (!outcome || outcome.name === 'unknown');
const unresolvedFor = (thing: string) =>
  storedSubmissions().filter((each) => each.changes === thing && isUnresolved(each));
