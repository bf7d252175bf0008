// A chain runs several requests one after another. It is written as one async function and used as an observable.
// Unlike a promise, a chain can end without a value, as a request does when the session is lost. A chain stops when
// nobody is subscribed any more.
import { from, Observable, type ObservableInput } from 'rxjs';

export type Step = <T>(source: ObservableInput<T>) => Promise<T>;

/**
 * `step` throws this symbol to end the chain early, without a value. A function that catches all errors of its steps,
 * for example to clean up, must throw this symbol again. Otherwise the chain continues.
 */
const ended = Symbol('The session is lost, or nobody is subscribed any more');

/**
 * Returns a chain that calls the function for each subscriber. If an observable that was passed to `step` completes
 * without a value, the whole chain also completes without a value.
 */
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
