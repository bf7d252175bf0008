// Chains of requests, written as one async function. Unlike a promise, a chain can end without a value, as a request does
// when the session is lost, and it stops when nobody listens any more.
import {
  concatMap,
  EMPTY,
  expand,
  filter,
  from,
  Observable,
  type ObservableInput,
  retry,
  throwError,
  timer,
} from 'rxjs';
import { isRefusal } from '~/morvel_core/api_client/is_refusal';
import { oneError } from './wallet_errors';

export type Step = <T>(source: ObservableInput<T>) => Promise<T>;

/** Thrown into a chain that ends early. Whoever catches it to tidy up throws it on. */
const ended = new Error('The session is lost, or nobody listens');

/** Runs the function for each subscriber. What it waits for through `step` ends the chain when it ends without a value. */
export function steps<T>(run: (step: Step) => Promise<T>): Observable<T> {
  return new Observable((subscriber) => {
    const step: Step = (source) =>
      new Promise((resolve, reject) => {
        if (subscriber.closed) throw ended;
        const running = from(source).subscribe({ next: resolve, error: reject });
        running.add(() => reject(ended));
        subscriber.add(running);
      });
    run(step).then(
      (value) => {
        subscriber.next(value);
        subscriber.complete();
      },
      (error) => (error === ended ? subscriber.complete() : subscriber.error(error)),
    );
  });
}

const pollPause = 3000;

/** Asks again three seconds after each answer that isn't final. After so many repeats it fails, unless told no limit. */
export function poll<T>(
  ask: Observable<T>,
  isFinal: (answer: T) => boolean,
  repeats = Number.POSITIVE_INFINITY,
): Observable<T> {
  return ask.pipe(
    expand((answer, index) => {
      if (isFinal(answer)) return EMPTY;
      if (index >= repeats) return throwError(() => oneError('timeout', 'Истекло время ожидания'));
      return timer(pollPause).pipe(concatMap(() => ask));
    }),
    filter(isFinal),
  );
}

/**
 * For what does no harm when it is asked again: after the same pause it is, when it got lost. Only a refusal ends it, or the
 * last of so many repeats.
 */
export function insist<T>(ask: Observable<T>, repeats = Number.POSITIVE_INFINITY): Observable<T> {
  const delay = (failure: unknown) => (isRefusal(failure) ? throwError(() => failure) : timer(pollPause));
  return ask.pipe(retry({ count: repeats, delay }));
}
