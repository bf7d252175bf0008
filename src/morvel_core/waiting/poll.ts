// Polls the bank for the result of an operation. The same request is repeated until its answer is final or the time is
// up. Unsubscribing stops the polling.
import {
  AsyncSubject,
  catchError,
  defer,
  map,
  type Observable,
  retry,
  tap,
  throwError,
  throwIfEmpty,
  timer,
} from 'rxjs';
import { BankRejection, isRejection, LoginRejected, OutcomeUnknown } from '~/morvel_core/api_client/failures';

/** How long the customer waits before they are told that the result is unknown, in milliseconds. */
export const timeouts = { operation: 60_000, signature: 120_000 };

type PollOptions = {
  readonly time?: number;
  readonly pause?: number;
  /**
   * Whether polling continues after the bank has rejected a request. Set this if such a rejection says nothing about
   * the result of the operation.
   */
  readonly continueAfterRejection?: boolean;
  /** Whether each answer restarts the time limit, because it shows that the bank is still working on the operation. */
  readonly extendOnAnswer?: boolean;
};

const notFinal = Symbol('The answer is not final');

/**
 * Emits the first answer that `isFinal` accepts. Fails with `OutcomeUnknown` if there is none in time.
 *
 * When the time is up, one last request is sent, even if the phone was asleep until then. For its answer, `isLast` is
 * true. An operation that the bank hasn't received by then will never arrive. So `isFinal` can accept this answer even
 * if it says that the operation isn't done yet.
 */
export function poll<T>(
  request: Observable<T>,
  isFinal: (answer: T, isLast: boolean) => boolean,
  { time = timeouts.operation, pause = 3000, continueAfterRejection = false, extendOnAnswer = false }: PollOptions = {},
): Observable<T> {
  return defer(() => {
    let deadline = Date.now() + time;
    const endsPolling = (failure: unknown) =>
      failure instanceof OutcomeUnknown || (failure instanceof BankRejection && !continueAfterRejection);
    const attempt = defer(() => {
      const isLast = Date.now() >= deadline;
      return request.pipe(
        tap(() => {
          if (extendOnAnswer) deadline = Date.now() + time;
        }),
        map((answer) => {
          if (isFinal(answer, isLast)) return answer;
          throw notFinal;
        }),
        catchError((failure) => {
          const isLate = isLast && !(extendOnAnswer && failure === notFinal);
          return throwError(() => (isLate && !endsPolling(failure) ? new OutcomeUnknown() : failure));
        }),
      );
    });
    return attempt.pipe(
      retry({ delay: (failure) => (endsPolling(failure) ? throwError(() => failure) : timer(pause)) }),
    );
  });
}

/** For work that must not stop halfway. Once started, it runs to its end even if the subscriber unsubscribes. */
export function runToCompletion<T>(work: Observable<T>): Observable<T> {
  return defer(() => {
    const result = new AsyncSubject<T>();
    work.subscribe(result);
    return result;
  });
}

/**
 * Call this right before you send a request that changes something at the bank. From then on, the operation counts as
 * sent. Call this again with `about` to add data for looking up the operation later, such as a request's id.
 */
export type OnSending = (about?: Readonly<Record<string, string | number>>) => void;

/**
 * For requests that change something at the bank: sends the request once and never repeats it. If it is uncertain
 * whether the bank has carried out the request, `lookUp` finds out. Without `lookUp` the result stays unknown.
 */
export function sendOnce<T>(
  request: Observable<T>,
  onSending: OnSending,
  lookUp: (failure: unknown) => Observable<T> = () => throwError(() => new OutcomeUnknown()),
): Observable<T> {
  return defer(() => {
    onSending();
    return request;
  }).pipe(
    throwIfEmpty(() => new LoginRejected()),
    catchError((failure) => (isRejection(failure) ? throwError(() => failure) : lookUp(failure))),
  );
}
