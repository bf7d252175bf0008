// Tells the customer the outcome of a submission, an operation that they have started at the bank. A submission goes
// through these stages:
//
//   pending     The outcome isn't known yet. If the customer leaves the page where they wait, `leave` shows a card that
//               says that the operation is being checked.
//   shown       The customer is still on the page where they waited, and the page shows the outcome.
//   announced   The customer has left that page, or another page covered it before they could read the outcome. A card
//               or the host tells them.
//
// The phone remembers the submission until the customer has read its outcome.
import { concatMap, filter, type Observable, Subscription } from 'rxjs';
import { SessionService } from '~/morvel_core/session/session_service';
import type { OnSending } from '~/morvel_core/waiting/poll';
import { Injector } from '~/ravel_app/injector/injector';
import type { Route } from '~/toolkit/route';
import { announceOutcome, announceSessionLost, ignoreBack, waitUntilRead } from './announcements';
import { type Outcome, type Submission, storedSubmissions, storeSubmission, submissionsSignal } from './submissions';

/** The page or dialog where the customer waits for an outcome. */
export type Place = {
  readonly route: Route | undefined;
  /**
   * Whether this page or dialog can itself show that the outcome is unknown. If not, the page or dialog closes in that
   * case, so that the customer doesn't start the same operation again there.
   */
  readonly showsUnknown?: boolean;
  /** Closes this page or dialog, and the pages that are no longer needed after this outcome. */
  close(outcome: Outcome | undefined): void;
};

/**
 * Follows one submission. The code that runs the submission calls `onSending` right before the request that changes
 * something, `end` when the outcome is known, and `loseSession` if the session is lost before that. If the customer
 * hasn't read the outcome, the phone remembers the submission, and `announceUnreadOutcomes` tells them later.
 */
export class SubmissionTracker {
  static readonly pending = new Set<SubmissionTracker>();
  static readonly announced = new Set<SubmissionTracker>();
  private readonly sessions = Injector.get(SessionService);
  private readonly session = this.sessions.current;
  private readonly storedEntry: ReturnType<typeof storeSubmission>;
  /** Subscriptions that end as soon as this submission is no longer pending. */
  readonly subscriptions = new Subscription();
  /** Where the customer waits, or where they waited last. */
  private place: Place | undefined;
  /** The card that tells the customer about the submission. Unsubscribing removes the card. */
  private card = Subscription.EMPTY;

  /**
   * The phone remembers the submission from now on, so create the tracker before anything is sent. If the submission
   * isn't sent immediately, give it the outcome "interrupted". It then counts as unsent until `onSending` removes this
   * outcome.
   */
  constructor(public submission: Submission) {
    SubmissionTracker.pending.add(this);
    this.storedEntry = storeSubmission(submission);
  }

  /** Returns the tracker of the current customer's pending submission that changes this target, if there is one. */
  static of(target: string | undefined): SubmissionTracker | undefined {
    submissionsSignal.track();
    const hasTarget = (tracker: SubmissionTracker) =>
      tracker.belongsToCurrentCustomer && tracker.submission.changes === target;
    return target === undefined ? undefined : [...SubmissionTracker.pending].find(hasTarget);
  }

  /** Whether nothing has been sent yet, so that the submission can still be cancelled. */
  get isUnsent(): boolean {
    return this.submission.outcome?.name === 'interrupted';
  }

  /** Whether the submission is still pending, and the current customer is the one who started it. */
  get belongsToCurrentCustomer(): boolean {
    return SubmissionTracker.pending.has(this) && this.sessions.current.customerId === this.session.customerId;
  }

  /** Emits if the session is lost before anything was sent. The submission must not be sent after that. */
  get sessionLostUnsent(): Observable<unknown> {
    return this.sessions.ended.pipe(
      // `ended` also emits when another customer signs in, just before `current` changes. The submission continues
      // then. To recognize this case, read `current` a moment later.
      concatMap(async () => this.sessions.current),
      filter((current) => current === this.session && this.isUnsent),
    );
  }

  /** Sets the place where the customer waits for the outcome from now on. */
  waitAt(place: Place): void {
    this.removeCard();
    this.place = place;
    // If the customer has started the same operation before, remove the message about the last attempt. They no longer
    // need it.
    const { changes, done } = this.submission;
    const isSame = ({ submission }: SubmissionTracker) => submission.changes === changes && submission.done === done;
    for (const tracker of [...SubmissionTracker.announced].filter(isSame)) tracker.forget();
  }

  /**
   * Call this when the submission is about to be sent. `about` adds details that are needed to look up the outcome
   * later.
   */
  readonly onSending: OnSending = (about) => {
    this.submission = { ...this.submission, about: { sentAt: Date.now(), ...this.submission.about, ...about } };
    this.setOutcome(undefined);
  };

  /** Call this when the customer leaves the place where they waited. */
  leave(place: Place): void {
    if (SubmissionTracker.pending.has(this) && place === this.place) this.showPendingCard();
  }

  /** Shows a card that says that the operation is being checked. */
  showPendingCard(): void {
    // Show no card before anything is sent. There is nothing to check yet, and the card could cover the input for the
    // key's password.
    if (!this.isUnsent) this.replaceCard();
  }

  /**
   * Call this when the submission has ended. `outcome` is undefined if nothing was done. `place` is the page or dialog
   * where the customer has waited. Returns whether the caller must show the outcome there:
   *
   * - True if the customer is still there, and the page or dialog can show this outcome.
   * - False if not. The page or dialog is then closed, and the customer is told the outcome on whatever page they are.
   * - Also false if the customer now waits for this submission on another page, or if it is no longer pending. Nothing
   *   else happens then.
   */
  end(outcome: Outcome | undefined, place = this.place): boolean {
    if (!SubmissionTracker.pending.has(this) || place !== this.place) return false;
    const isHere = !place?.route || place.route.isCurrent;
    const isShown = isHere && (outcome?.name !== 'unknown' || place?.showsUnknown === true);
    if (!isShown) place?.close(outcome);
    if (!outcome) this.forget();
    else if (isShown) this.awaitRead(outcome);
    else this.announce(outcome);
    return isShown;
  }

  /**
   * Called when the page or dialog where the customer has waited shows the outcome. If another page covers it or the
   * session ends before the customer could read the outcome, a card or the host tells them the outcome again.
   */
  private async awaitRead(outcome: Outcome): Promise<void> {
    this.stop();
    // Leave the submission on the phone, so that the customer is told the outcome once it is known.
    if (outcome.name === 'unknown') return;
    this.setOutcome(outcome);
    ignoreBack();
    if (await waitUntilRead()) this.forget();
    else this.announce(outcome);
  }

  /** Tells the customer the outcome on whatever page they are. */
  announce(outcome: Outcome): void {
    this.stop();
    // A submission without a `done` message is only one part of an operation. Its success needs no message if the
    // customer will be told the outcome of the other part.
    if (outcome.name === 'done' && !this.submission.done && storedSubmissions().some(({ done }) => done)) {
      this.forget();
      return;
    }
    if (outcome.name !== 'unknown') this.setOutcome(outcome);
    this.replaceCard(outcome);
    SubmissionTracker.announced.add(this);
    this.card.add(() => SubmissionTracker.announced.delete(this));
  }

  /** Call this if the session is lost before the outcome is known. */
  loseSession(): void {
    if (!SubmissionTracker.pending.has(this)) return;
    this.stop();
    // If a new session has begun, somebody else may be signed in. The customer is told the next time they sign in.
    if (this.sessions.current !== this.session) return;
    if (this.isUnsent) this.announce({ name: 'interrupted' });
    else announceSessionLost();
  }

  /** Stops following the submission. The phone still remembers it, so the customer can be told later. */
  stop(): void {
    if (!SubmissionTracker.pending.delete(this)) return;
    submissionsSignal.notify();
    this.subscriptions.unsubscribe();
    this.removeCard();
  }

  removeCard(): void {
    this.card.unsubscribe();
  }

  private replaceCard(outcome?: Outcome): void {
    this.removeCard();
    this.card = announceOutcome(this.session, this.submission, outcome).subscribe(() => {
      if (outcome?.name === 'unknown' && this.submission.whileUnknown) this.setOutcome(outcome);
      else if (outcome) this.storedEntry.forget();
    });
  }

  /**
   * Removes the submission's card, and forgets the submission on the phone. Call this when the customer needs no
   * further message.
   */
  private forget(): void {
    this.stop();
    this.removeCard();
    this.storedEntry.forget();
  }

  private setOutcome(outcome: Outcome | undefined): void {
    this.submission = { ...this.submission, outcome };
    this.storedEntry.change(this.submission);
  }
}
