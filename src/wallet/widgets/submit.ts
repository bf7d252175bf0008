// Runs an operation at the bank, such as blocking the wallet. An overlay covers the page until the result is known. If
// the customer leaves the page meanwhile, or the host opens another page over it, a message tells them the result.
import {
  AsyncSubject,
  catchError,
  defer,
  EMPTY,
  filter,
  finalize,
  type Observable,
  take,
  takeUntil,
  throwError,
  timer,
} from 'rxjs';
import { LoginRejected, OutcomeUnknown } from '~/morvel_core/api_client/failures';
import { Progress } from '~/morvel_core/progress/progress';
import type { OnSending } from '~/morvel_core/waiting/poll';
import { SubmissionTracker } from '~/morvel_widgets/outcomes/submission_tracker';
import type { Outcome, Submission } from '~/morvel_widgets/outcomes/submissions';
import { Injector } from '~/ravel_app/injector/injector';
import { getErrorMessage } from '~/ravel_app/localization/error_message';
import { routeOf } from '~/toolkit/route_view';
import type { Context } from '~/toolkit/state';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';

/**
 * Milliseconds after which a card says that the operation is being checked. Until then the customer sees only a
 * spinner.
 */
const reminderDelay = 10_000;

/**
 * The results of the operations that `submit` is running. Other pending submissions, such as those from before a
 * restart of the module, have no entry, so nobody can wait for them here.
 */
const results = new WeakMap<SubmissionTracker, Observable<unknown>>();

/**
 * The operation itself. Must use the given wallet instead of looking it up, because another customer may sign in while
 * the operation runs. Must call `onSending` before it sends the change.
 */
export type Work<T> = (wallet: WalletState, onSending: OnSending) => Observable<T>;

type Wanted = Pick<Submission, 'kind' | 'changes'>;

function find({ kind, changes }: Wanted): SubmissionTracker | undefined {
  const tracker = SubmissionTracker.of(changes);
  return tracker?.submission.kind === kind && results.has(tracker) ? tracker : undefined;
}

/**
 * Whether an operation of this kind is already changing the same thing. If so, `submit` waits for the running operation
 * instead of starting another one.
 */
export const isSubmitting = (wanted: Wanted): boolean => find(wanted) !== undefined;

/**
 * Runs the operation, or waits for the running one if `isSubmitting`. What happens at the end depends on the page:
 *
 * - If the page is still on top, emits the result or fails, so that the page can show it.
 * - Otherwise closes the page and completes without a value. A message tells the customer the result.
 *
 * If the result is unknown, always closes the page, because the customer could start the operation again there.
 *
 * Don't unsubscribe when the page closes. The operation would continue, but the customer wouldn't be told its result.
 */
export function submit<T>(page: Context, submission: Submission, work: Work<T>): Observable<T> {
  return defer(() => {
    const tracker = find(submission) ?? begin(submission, work);
    const route = routeOf(page);
    const place = { route, close: () => route?.close() };
    tracker.waitAt(place);
    Progress.showProgress(page);
    // Only show the card after something was sent. Before that, the customer may still be entering the key's password,
    // and the card would cover the input.
    const stillWaiting = timer(reminderDelay, reminderDelay).pipe(
      filter(() => !tracker.isUnsent && Progress.isInFront),
    );
    const reminder = stillWaiting.pipe(take(1)).subscribe(() => tracker.showPendingCard());
    tracker.subscriptions.add(reminder);
    route?.result.then(() => {
      reminder.unsubscribe();
      tracker.leave(place);
    });
    const endWaiting = (outcome: Outcome | undefined): boolean => {
      Progress.hideProgress(page);
      return tracker.end(outcome, place);
    };
    const result = results.get(tracker) as Observable<T>;
    return result.pipe(
      filter(() => endWaiting({ name: 'done' })),
      catchError((failure) => (endWaiting(outcomeOf(page, failure)) ? throwError(() => failure) : EMPTY)),
      finalize(() => Progress.hideProgress(page)),
    );
  });
}

function begin<T>(submission: Submission, work: Work<T>): SubmissionTracker {
  const tracker = new SubmissionTracker({ ...submission, outcome: { name: 'interrupted' } });
  const result = new AsyncSubject<T>();
  results.set(tracker, result);
  const operation = work(Injector.get(WalletState), tracker.onSending).pipe(
    take(1),
    takeUntil(tracker.sessionLostUnsent),
    // An operation that ends without a result has lost its session. After a result, `loseSession` has no effect.
    finalize(() => tracker.loseSession()),
  );
  // Start the operation only after the caller has subscribed to its result.
  queueMicrotask(() => operation.subscribe(result));
  return tracker;
}

/** Returns undefined if the customer declined to enter the key's password, because then nothing was done. */
function outcomeOf(page: Context, failure: unknown): Outcome | undefined {
  if (failure instanceof OutcomeUnknown) return { name: 'unknown' };
  if (failure instanceof LoginRejected) return { name: 'interrupted' };
  const [error] = cbrMapErrors(failure);
  const reason = error && getErrorMessage(page, { ...error, field: error.field ?? 'common' });
  return error && { name: 'failed', reason };
}
