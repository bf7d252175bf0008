// Tells pages whether something is being changed at the bank right now, or may have been changed there.
import { SubmissionTracker } from './submission_tracker';
import { forget, remembered, type Submission, serialize } from './submissions';

/** The name of a document for `pendingState`, which then says whether the bank may have a signature for it. */
export const documentTarget = (id: string) => `document ${id}`;

/**
 * Returns "running" while the thing is being changed. Returns "unknown" if it may have been changed and nobody knows:
 * then don't offer anything that could make the customer pay twice. Elements that call this in `build` are redrawn when
 * the answer changes.
 */
export function pendingState(thing: string): 'running' | 'unknown' | undefined {
  if (SubmissionTracker.of(thing)) return 'running';
  return unresolvedFor(thing).length > 0 ? 'unknown' : undefined;
}

/**
 * Shows the card about the running change again. For pages that offer no button meanwhile, so that a customer who has
 * closed the card can read why.
 */
export const showPendingCard = (thing: string | undefined): void => SubmissionTracker.of(thing)?.showPendingCard();

/**
 * Call this when the bank has reported the state of the thing. Submissions for which `isOver` returns true don't
 * prevent other changes any more.
 */
export function clearResolved(thing: string, isOver: (about: Submission['about']) => boolean): void {
  if (SubmissionTracker.of(thing)) return;
  for (const submission of unresolvedFor(thing)) if (isOver(submission.about)) release(submission);
}

/**
 * Returns the things that a submission of this kind is changing or may have changed, if a second attempt could make
 * the customer pay twice.
 */
export const unresolvedThings = (kind: string): string[] =>
  remembered().flatMap((each) => (each.kind === kind && each.changes && isOpen(each) ? [each.changes] : []));

/**
 * Hands the submission that may have changed the thing over to the caller, who then waits for its outcome. It is no
 * longer remembered, so the caller has to remember it again.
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

const isOpen = ({ unsure, outcome }: Submission) => unsure === 'barred' && (!outcome || outcome.name === 'unknown');
const unresolvedFor = (thing: string) => remembered().filter((each) => each.changes === thing && isOpen(each));
