// When polling the bank ends, and with which result.
import { defer, EMPTY, lastValueFrom, type Observable, of, throwError, toArray } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BankRejection, LoginRejected } from '~/morvel_core/api_client/failures';
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';
import { poll, sendOnce } from './poll';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const rejection = new BankRejection(new FormError({ code: 'busy' }));
const noReason = new BankRejection();
const unsent = new ServerErrorList(new FormError({ code: 'no_internet_connection' }));
const lost = new Error('The connection broke');
const timeoutError = [{ code: 'timeout', message: 'Истекло время ожидания' }];
const isDone = (answer: unknown) => answer === 'done';
const isDoneOrLast = (answer: unknown, isLast: boolean) => isLast || isDone(answer);
const outcome = (stream: Observable<unknown>) => lastValueFrom(stream.pipe(toArray())).catch((error) => error);

test.each<
  [string, answers: readonly unknown[], isFinal: typeof isDoneOrLast, options: object, end: object, asked: number]
>([
  ['with the final answer, even after failures', ['not yet', lost, unsent, 'done'], isDone, {}, ['done'], 4],
  ['with a rejection', ['not yet', rejection], isDone, {}, rejection, 2],
  ['with a rejection without a reason', [noReason], isDone, {}, noReason, 1],
  ['with a rejection of the last request', [...Array(20).fill('not yet'), rejection], isDone, {}, rejection, 21],
  [
    'with the final answer after rejections, if these are ignored',
    [rejection, noReason, 'done'],
    isDone,
    { continueAfterRejection: true },
    ['done'],
    3,
  ],
  ['when the time is up', ['not yet'], isDone, {}, timeoutError, 21],
  ['when the time is up without any answer', [lost], isDone, { time: 6000 }, timeoutError, 3],
  ['with the last answer, if `isFinal` accepts it', ['not yet'], isDoneOrLast, {}, ['not yet'], 21],
  ['when the session is lost', ['not yet', undefined], isDone, {}, [], 2],
])('polling ends %s', async (_, answers, isFinal, options, end, asked) => {
  let count = 0;
  const question = defer(() => {
    const answer = answers[Math.min(count++, answers.length - 1)];
    if (answer === undefined) return EMPTY;
    return typeof answer === 'string' ? of(answer) : throwError(() => answer);
  });
  const ended = outcome(poll(question, isFinal, options));
  await vi.advanceTimersByTimeAsync(200_000);
  expect(await ended).toMatchObject(end);
  expect(count).toBe(asked);
});

test('sends one last request after the phone was asleep, even if the time is up', async () => {
  let answer = 'not yet';
  const ended = outcome(
    poll(
      defer(() => of(answer)),
      isDone,
    ),
  );
  vi.setSystemTime(Date.now() + 3_600_000);
  answer = 'done';
  await vi.advanceTimersByTimeAsync(3000);
  expect(await ended).toEqual(['done']);
});

test('with `extendOnAnswer`, each answer of the bank restarts the time limit', async () => {
  let count = 0;
  const isDone = vi.fn((answer: unknown) => answer === 'done');
  const question = defer(() => (++count > 100 ? throwError(() => lost) : of('not yet')));
  const ended = outcome(poll(question, isDone, { extendOnAnswer: true }));
  await vi.advanceTimersByTimeAsync(299_000);
  expect(isDone).toHaveBeenCalledTimes(100);
  await vi.advanceTimersByTimeAsync(70_000);
  expect(await ended).toMatchObject(timeoutError);
});

test('sends a change only once, and looks up the result unless the bank has rejected the change', async () => {
  const lookUp = vi.fn(() => of('done all the same'));
  const onSending = vi.fn();
  const send = (request: Observable<unknown>, ...how: (typeof lookUp)[]) =>
    outcome(sendOnce(request, onSending, ...how));
  expect(await send(of('done'), lookUp)).toEqual(['done']);
  expect(
    await send(
      throwError(() => noReason),
      lookUp,
    ),
  ).toBe(noReason);
  expect(await send(EMPTY, lookUp)).toBeInstanceOf(LoginRejected);
  expect(lookUp).not.toHaveBeenCalled();
  const broken = throwError(() => lost);
  expect(await send(broken, lookUp)).toEqual(['done all the same']);
  expect(await send(broken)).toMatchObject(timeoutError);
  expect(onSending).toHaveBeenCalledTimes(5);
});
