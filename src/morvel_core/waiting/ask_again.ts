// How the module waits for what the bank does. Every wait is a question that is asked again until its answer is final, or until
// time is up and nobody knows. Whoever stops listening stops the asking.
import { catchError, defer, map, type Observable, retry, Subject, throwError, throwIfEmpty, timer } from 'rxjs';
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';
import { BankRefusal, isRefusal, NobodyKnows } from '../api_client/is_refusal';

/** So long the customer waits before they are told that nobody knows, in milliseconds. */
export const patience = { operation: 60_000, signature: 120_000 };

type Wait = {
  readonly time?: number;
  readonly pause?: number;
  /** Asks again also after the bank's refusal, which says nothing of what is asked about. Else that ends the wait. */
  readonly insists?: boolean;
};

const notYet = Symbol('The answer is not final');

/**
 * Gives the first final answer; fails with `NobodyKnows` when there is none in time. The last question is asked when time is
 * up, also after the phone has slept: then `isLast` is true, and nothing sent before can still be on its way.
 */
export function askAgain<T>(
  question: Observable<T>,
  isFinal: (answer: T, isLast: boolean) => boolean,
  { time = patience.operation, pause = 3000, insists = false }: Wait = {},
): Observable<T> {
  return defer(() => {
    const end = Date.now() + time;
    const isOver = (failure: unknown) => failure instanceof NobodyKnows || (failure instanceof BankRefusal && !insists);
    const once = defer(() => {
      const isLast = Date.now() >= end;
      return question.pipe(
        map((answer) => {
          if (isFinal(answer, isLast)) return answer;
          throw notYet;
        }),
        catchError((failure) => throwError(() => (isLast && !isOver(failure) ? new NobodyKnows() : failure))),
      );
    });
    return once.pipe(retry({ delay: (failure) => (isOver(failure) ? throwError(() => failure) : timer(pause)) }));
  });
}

/**
 * Tells that something is about to leave the phone that changes anything at the bank. What was prepared before counts as
 * sent.
 */
export const sending = new Subject<void>();

/** The bank doesn't know the login any more, and has done nothing. */
export class LoginRefused extends ServerErrorList {
  constructor() {
    super(new FormError({ code: 'login_refused', message: 'Сеанс завершен' }));
  }
}

/**
 * For the request that changes something: it is sent once. When its answer is lost, `lookUp` finds out what the bank has done;
 * where that can't be looked up, nobody knows.
 */
export function sendOnce<T>(
  request: Observable<T>,
  lookUp: (failure: unknown) => Observable<T> = () => throwError(() => new NobodyKnows()),
): Observable<T> {
  return defer(() => {
    sending.next();
    return request;
  }).pipe(
    throwIfEmpty(() => new LoginRefused()),
    catchError((failure) => (isRefusal(failure) ? throwError(() => failure) : lookUp(failure))),
  );
}
