// Turns every failure into errors that a page can show next to its fields.
import { expect, test, vi } from 'vitest';
import { CbrpmError } from '~/cbrpm/cbrpm_error';
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';
import { cbrMapErrors, processErrors } from './wallet_errors';

const refused = new ServerErrorList(
  new FormError({ code: 'D058', message: 'Лимит', args: [5] }),
  new FormError({ code: 'L011', field: 'payeeOgrn' }),
  new FormError({ code: 'D999', field: 'amount' }),
);

test.each([
  ['errors of the server', refused, {}, ['amount D058', 'payeeOgrn L011', 'amount D999']],
  ['errors with `rewriteField`', refused, { rewriteField: true }, ['amount D058', 'payee L011', 'undefined D999']],
  ['a declined password', new CbrpmError(-198), {}, []],
  ['a cancelled signature', new CbrpmError(0x8010006e | 0), {}, ['undefined userStopped']],
  ['another failure of the crypto SDK', new CbrpmError(-2146762495), {}, ['undefined cryptopro_2146762495']],
  ['a lost connection', new Error('socket'), {}, ['undefined unmappedError']],
  ['no failure', undefined, {}, []],
])('returns the errors that a page shows for %s', (_failure, failure, options, expected) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const errors = cbrMapErrors(failure, options);
  expect(errors.map(({ field, code }) => `${field} ${code}`)).toEqual(expected);
});

test('throws failures unchanged if they aren’t from the crypto SDK', () => {
  expect(() => processErrors(refused)).toThrow(refused);
});
