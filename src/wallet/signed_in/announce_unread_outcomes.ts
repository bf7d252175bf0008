// Tells returning customers the outcomes of their submissions, such as payments, that they haven't read yet.
import { OutcomeUnknown } from '~/morvel_core/api_client/failures';
import { SubmissionTracker } from '~/morvel_widgets/outcomes/submission_tracker';
import { forget, type Submission, serialize, storedSubmissions } from '~/morvel_widgets/outcomes/submissions';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { isObsolete, lookUp } from './outcome_lookups';
import { refreshMoney } from './refresh_money';

/** Whether the customer has read that the outcome is unknown. They are told again once it is known. */
const isUnknown = ({ outcome }: Submission) => outcome?.name === 'unknown';

/** Events that reload lists. The lists may have been loaded before the bank carried out the submission. */
const reloadEvents = ['afterUpdateClientAuth', 'afterUpdateAutoPayments'] as const;

/**
 * Announces outcomes that the customer hasn't read, and looks up those that are still missing. With `onlyUnknown`,
 * handles only submissions for which the customer has read that the outcome is unknown.
 */
export function announceUnreadOutcomes({ onlyUnknown = false } = {}): void {
  const wallet = Injector.get(WalletState);
  // The last session may have ended before the wallet could be read.
  if (!onlyUnknown && storedSubmissions().some(({ outcome }) => outcome?.name === 'done')) refreshMoney(wallet);
  const tracked = [...SubmissionTracker.pending, ...SubmissionTracker.announced].map(({ submission }) =>
    serialize(submission),
  );
  for (const submission of storedSubmissions()) {
    const { outcome } = submission;
    if (tracked.includes(serialize(submission)) || (onlyUnknown && !isUnknown(submission))) continue;
    if (outcome && !isUnknown(submission)) new SubmissionTracker(submission).announce(outcome);
    else if (isObsolete(wallet, submission)) forget(submission);
    else announceWhenKnown(wallet, submission);
  }
}

function announceWhenKnown(wallet: WalletState, submission: Submission): void {
  const tracker = new SubmissionTracker(submission);
  if (!isUnknown(submission)) tracker.showPendingCard();
  const lookup = lookUp(wallet, submission).subscribe({
    next: () => {
      tracker.announce({ name: 'done' });
      for (const event of reloadEvents) Injector.get(EventService).next(event);
      refreshMoney(wallet);
    },
    error: (failure) => {
      if (!(failure instanceof OutcomeUnknown))
        tracker.announce({ name: 'failed', reason: cbrMapErrors(failure)[0]?.message });
      else if (isUnknown(submission)) tracker.stop();
      else tracker.announce({ name: 'unknown' });
    },
    complete: () => tracker.stop(),
  });
  // A page can take charge of the submission with `claimUnresolved`. This lookup then stops, because the page tells the
  // customer the outcome.
  tracker.subscriptions.add(lookup);
}
