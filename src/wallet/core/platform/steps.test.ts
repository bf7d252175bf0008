// Chains of requests end with a value, with an error or without either, and stop when nobody is subscribed any more.
import { defer, EMPTY, lastValueFrom, type Observable, of, Subject, throwError, toArray } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { type Step, steps } from './steps';

const outcome = (stream: Observable<unknown>) => lastValueFrom(stream.pipe(toArray())).catch((error) => error);

test.each<[string, (step: Step) => Promise<unknown>, unknown]>([
  ['a value', async (step) => (await step(of(1))) + (await step(Promise.resolve(2))), [3]],
  ['a failure', (step) => step(throwError(() => 'refused')), 'refused'],
  ['no value, if a step has none', async (step) => [await step(of(1)), await step(EMPTY)], []],
])('a chain runs its cleanup code and ends with %s', async (_end, run, expected) => {
  const tidyUp = vi.fn();
  const chain = steps((step) => run(step).finally(tidyUp));
  expect(tidyUp).not.toHaveBeenCalled();
  expect(await outcome(chain)).toEqual(expected);
  expect(tidyUp).toHaveBeenCalledOnce();
});

test('unsubscribing from a chain cancels its current step, runs its cleanup code and starts no further step', async () => {
  const request = new Subject<void>();
  const [second, tidyUp] = [vi.fn(() => EMPTY), vi.fn()];
  const chain = steps(async (step) => {
    try {
      await step(request);
    } catch {
      tidyUp();
    }
    await step(defer(second));
  });
  const left = chain.subscribe();
  expect(request.observed).toBe(true);
  left.unsubscribe();
  expect(request.observed).toBe(false);
  await Promise.resolve();
  expect(tidyUp).toHaveBeenCalledOnce();
  expect(second).not.toHaveBeenCalled();
});
