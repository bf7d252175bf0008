// Chains end with a value, a failure, or nothing, and stop when they are left.
import { concat, EMPTY, lastValueFrom, type Observable, of, Subject, throwError, toArray } from 'rxjs';
import { afterEach, expect, test, vi } from 'vitest';
import { poll, type Step, steps } from './steps';

afterEach(() => void vi.useRealTimers());

const outcome = (stream: Observable<unknown>) => lastValueFrom(stream.pipe(toArray())).catch((error) => error);

test.each<[string, (step: Step) => Promise<unknown>, unknown]>([
  ['a value', async (step) => (await step(of(1))) + (await step(Promise.resolve(2))), [3]],
  ['a failure', (step) => step(throwError(() => 'refused')), 'refused'],
  ['nothing, when a step has none', async (step) => [await step(of(1)), await step(EMPTY)], []],
])('a chain ends with %s, after tidying up', async (_end, run, expected) => {
  const tidyUp = vi.fn();
  const chain = steps((step) => run(step).finally(tidyUp));
  expect(tidyUp).not.toHaveBeenCalled();
  expect(await outcome(chain)).toEqual(expected);
  expect(tidyUp).toHaveBeenCalledOnce();
});

test('a chain that is left ends its step, tidies up and begins no further one', async () => {
  const request = new Subject<void>();
  const [second, tidyUp] = [vi.fn(), vi.fn()];
  const chain = steps(async (step) => {
    try {
      await step(request);
    } catch {
      tidyUp();
    }
    await step(concat(EMPTY, of(second())));
  });
  const left = chain.subscribe();
  expect(request.observed).toBe(true);
  left.unsubscribe();
  expect(request.observed).toBe(false);
  await Promise.resolve();
  expect(tidyUp).toHaveBeenCalledOnce();
});

test.each([
  ['as soon as the answer is final', 3, [3], 3],
  ['after the last repeat', 9, [{ code: 'timeout', message: 'Истекло время ожидания' }], 5],
  ['without an answer', 0, [], 2],
])('polling ends %s', async (_end, finalAnswer, expected, requests) => {
  vi.useFakeTimers();
  let sent = 0;
  const ask = steps(async (step) => {
    sent += 1;
    return finalAnswer === 0 && sent === 2 ? step(EMPTY) : sent;
  });
  const end = outcome(poll(ask, (answer) => answer === finalAnswer, 4));
  await vi.advanceTimersByTimeAsync((requests - 1) * 3000 - 1);
  expect(sent).toBe(requests - 1);
  await vi.advanceTimersByTimeAsync(1);
  expect(await end).toMatchObject(expected);
  expect(sent).toBe(requests);
});
