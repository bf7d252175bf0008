// Tells pages whether a change at the bank is still running, or whether its outcome is unknown. `target` is the name of
// what is changed, such as "registry R1".
import { SubmissionTracker } from './submission_tracker';
import { forget, type Submission, serialize, storedSubmissions } from './submissions';

/** Returns the `target` for a document. Pass it to `pendingState` to find out whether the document is being signed. */
export const documentTarget = (id: string) => `document ${id}`;

/**
 * Returns "running" while the target is being changed. Don't start another change then. Returns "unknown" if it is
 * unknown whether the last change was carried out, and the customer could pay twice by repeating it. Don't offer to
 * repeat the change then. Elements that call this in `build` are redrawn when the result changes.
 */
export function pendingState(target: string): 'running' | 'unknown' | undefined {
  if (SubmissionTracker.of(target)) return 'running';
  return unresolvedFor(target).length > 0 ? 'unknown' : undefined;
}

/**
 * Shows the card about the running change again. Call this on a page that can't start another change for now. A
 * customer who has closed the card can then read the reason again.
 */
export const showPendingCard = (target: string | undefined): void => SubmissionTracker.of(target)?.showPendingCard();

/**
 * Call this when the bank has reported the present state of the target, for example of a registry. This state may
 * reveal the outcome of an earlier submission whose outcome was unknown. `isOver` gets the data of that submission, and
 * returns whether this is the case. If so, the target can be changed again.
 */
export function clearResolved(target: string, isOver: (about: Submission['about']) => boolean): void {
  if (SubmissionTracker.of(target)) return;
  for (const submission of unresolvedFor(target)) if (isOver(submission.about)) release(submission);
}

/**
 * Returns the targets, such as "registry R1", that a submission of this kind is changing, or may have changed with an
 * unknown outcome. Leaves out targets that can be changed again without the risk of paying twice.
 */
export const unresolvedTargets = (kind: string): string[] =>
  storedSubmissions().flatMap((each) =>
    each.kind === kind && each.changes && isUnresolved(each) ? [each.changes] : [],
  );

/**
 * Returns the submission that may have changed the target, so that the caller can wait for its outcome. If the module
 * is already looking up the outcome, that lookup stops. The phone forgets the submission, so the caller has to store it
 * again.
 */
export function takeOverUnresolved(target: string): Submission | undefined {
  SubmissionTracker.of(target)?.stop();
  const [submission] = unresolvedFor(target);
  if (submission) release(submission);
  return submission;
}

/**
 * Forgets the submission, so that the target can be changed again, and removes the card that says that the outcome is
 * unknown.
 */
function release(submission: Submission): void {
  forget(submission);
  const isSame = (tracker: SubmissionTracker) => serialize(tracker.submission) === serialize(submission);
  for (const tracker of [...SubmissionTracker.announced].filter(isSame)) tracker.removeCard();
}

const isUnresolved = ({ whileUnknown, outcome }: Submission) =>
  whileUnknown === 'blocked' && (!outcome || outcome.name === 'unknown');
const unresolvedFor = (target: string) =>
  storedSubmissions().filter((each) => each.changes === target && isUnresolved(each));
