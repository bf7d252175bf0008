// Tells a returning customer how their submissions, such as payments, have ended, if they haven't read it yet.
import { OutcomeUnknown } from '~/morvel_core/api_client/failures';
import { SubmissionTracker } from '~/morvel_widgets/outcomes/submission_tracker';
import { forget, remembered, type Submission, serialize } from '~/morvel_widgets/outcomes/submissions';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { isObsolete, lookUp } from './outcome_lookups';
import { refreshMoney } from './refresh_money';

/** Whether the customer has read that nobody knows how it ended. They are told again when the end is known. */
const isUnsure = ({ outcome }: Submission) => outcome?.name === 'unknown';

/** Events that reload lists, which may have been loaded before the bank was done. */
const listChanges = ['afterUpdateClientAuth', 'afterUpdateAutoPayments'] as const;

/** With `unsure`, only looks at submissions of which the customer has read that nobody knows how they ended. */
export function tellUnread({ unsure = false } = {}): void {
  const wallet = Injector.get(WalletState);
  // The last session may have ended before the wallet could be read.
  if (!unsure && remembered().some(({ outcome }) => outcome?.name === 'done')) refreshMoney(wallet);
  const open = [...SubmissionTracker.pending, ...SubmissionTracker.announced].map(({ submission }) =>
    serialize(submission),
  );
  for (const submission of remembered()) {
    const { outcome } = submission;
    if (open.includes(serialize(submission)) || (unsure && !isUnsure(submission))) continue;
    if (outcome && !isUnsure(submission)) new SubmissionTracker(submission).announce(outcome);
    else if (isObsolete(wallet, submission)) forget(submission);
    else tellWhenKnown(wallet, submission);
  }
}

function tellWhenKnown(wallet: WalletState, submission: Submission): void {
  const tracker = new SubmissionTracker(submission);
  if (!isUnsure(submission)) tracker.showPendingCard();
  const end = lookUp(wallet, submission).subscribe({
    next: () => {
      tracker.announce({ name: 'done' });
      for (const change of listChanges) Injector.get(EventService).next(change);
      refreshMoney(wallet);
    },
    error: (failure) => {
      if (!(failure instanceof OutcomeUnknown))
        tracker.announce({ name: 'failed', reason: cbrMapErrors(failure)[0]?.message });
      else if (isUnsure(submission)) tracker.stop();
      else tracker.announce({ name: 'unknown' });
    },
    complete: () => tracker.stop(),
  });
  // If a page takes over the submission, it tells the customer itself, and this lookup stops.
  tracker.subscriptions.add(end);
}
