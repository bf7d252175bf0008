// Which dates the customer picks by tapping days.
import { expect, test } from 'vitest';
import { picked, type Selection, tapDay } from './calendar_selection';

const march = (day: number, hours = 0) => new Date(2024, 2, day, hours);
const left = (selection: Selection): Selection => ({ ...selection, tapped: undefined });

test.each<[string, boolean, Selection, (number | 'left')[], number[] | undefined]>([
  ['a range', true, {}, [10, 15], [10, 15]],
  ['its end first', true, {}, [10, 5], [5, 10]],
  ['a third tap begins anew', true, {}, [10, 5, 20], undefined],
  ['a second tap takes the start back', true, {}, [10, 10, 12], undefined],
  ['but after another view it ends the range there', true, {}, [10, 'left', 10], [10, 10]],
  ['a given range is there at once', true, { start: march(5), end: march(10) }, [], [5, 10]],
  ['and gives way to a tap on its start', true, { start: march(5), end: march(10), tapped: march(5) }, [5], undefined],
  ['a date', false, {}, [10, 15], [15]],
  ['a second tap takes the date back', false, {}, [10, 10], undefined],
  ['a tap on the day of a given moment picks it', false, { start: march(5, 14), tapped: march(5, 14) }, [5], [5]],
  ['another view leaves the date as it is', false, {}, [10, 'left'], [10]],
])('taps on days pick a date or a range: %s', (_, range, given, taps, days) => {
  const selection = taps.reduce<Selection>(
    (before, tap) => (tap === 'left' ? left(before) : tapDay(before, march(tap), range)),
    given,
  );
  expect(picked(selection, range, false)?.map((date) => date.getDate())).toEqual(days);
});

test('where a range may be a single day, one tap is enough', () => {
  expect(picked(tapDay({}, march(20), true), true, true)).toEqual([march(20), march(20)]);
});
