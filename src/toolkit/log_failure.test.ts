// The log of a release build must not contain the customer's data.
import * as v from 'valibot';
import { afterEach, expect, test, vi } from 'vitest';
import { logFailure } from './log_failure';

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test('a release build logs what kind of failure it is, but no values', () => {
  vi.stubEnv('DEV', false);
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const person = v.object({ passport: v.object({ number: v.string() }) });
  const read = () => v.parse(person, { passport: { number: 4510123456 } });
  for (const fail of [read, () => JSON.parse('4510 123456')]) {
    try {
      fail();
    } catch (error) {
      logFailure('Person', error);
    }
  }
  logFailure('Host', Object.assign(new Error('4510123456'), { code: 'socket' }));
  logFailure('Bank', [{ code: 'L011', message: '4510123456' }]);
  const log = warn.mock.calls.flat();
  expect(log).toEqual([
    'Person: ValiError "passport.number" should be string',
    expect.stringMatching(/^Person: SyntaxError\n\s+at /),
    'Host: Error socket',
    'Bank: [L011]',
  ]);
  expect(log.join()).not.toMatch(/4510/);
});
