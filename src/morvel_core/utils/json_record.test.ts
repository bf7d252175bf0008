// How a record is read if the server lacks some of its values.
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { flag, jsonRecord, number, optionalDateTime, text } from './json_record';

const Payment = jsonRecord(v.object({ payee: text, amount: number, at: optionalDateTime, isPaid: flag }));

test('an empty string or a 0 counts as missing if the type of the field does not allow it', () => {
  expect(v.parse(Payment, { payee: 0, amount: '', at: 0, isPaid: '' })).toEqual({});
  expect(v.parse(Payment, { payee: '', amount: 0, at: '', isPaid: null })).toEqual({ payee: '', amount: 0 });
  for (const odd of [{ payee: 5 }, { amount: '5' }, { at: 'вчера' }, { isPaid: 1 }, ''])
    expect(v.is(Payment, odd)).toBe(false);
});
