// Tells customers the outcomes of their earlier submissions, such as payments, if they haven't read these outcomes yet.
import { OutcomeUnknown } from '~/morvel_core/api_client/failures';
import { SubmissionTracker } from '~/morvel_widgets/outcomes/submission_tracker';
import { forget, type Submission, serialize, storedSubmissions } from '~/morvel_widgets/outcomes/submissions';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { isObsolete, lookUp } from './outcome_lookups';
import { refreshMoney } from './refresh_money';

/**
 * Whether the customer has read that the outcome of this submission is unknown. They get another message once the
 * outcome is known.
 */
const isUnknown = ({ outcome }: Submission) => outcome?.name === 'unknown';

/** Events that reload lists. The lists may have been loaded before the bank carried out the submission. */
const reloadEvents = ['afterUpdateClientAuth', 'afterUpdateAutoPayments'] as const;

/**
 * Tells the customer the outcomes that they haven't read yet. If an outcome isn't known yet, looks it up first. With
 * `onlyUnknown`, handles only submissions whose last message to the customer was that the outcome is unknown. The bank
 * may know the outcome by now.
 */
export function announceUnreadOutcomes({ onlyUnknown = false } = {}): void {
  const wallet = Injector.get(WalletState);
  // After a successful operation, refresh the balance. The last session may have ended before that was done.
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
  // A page can take charge of the submission with `takeOverUnresolved`. The page then tells the customer the outcome,
  // and this lookup stops.
  tracker.subscriptions.add(lookup);
}
