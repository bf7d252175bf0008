// Which dates the customer picks by tapping days.
import { expect, test } from 'vitest';
import { completeSelection, type Selection, tapDay } from './calendar_selection';

const march = (day: number, hours = 0) => new Date(2024, 2, day, hours);
const changeView = (selection: Selection): Selection => ({ ...selection, tapped: undefined });

test.each<[string, boolean, Selection, (number | 'change view')[], number[] | undefined]>([
  ['a range', true, {}, [10, 15], [10, 15]],
  ['a range, end first', true, {}, [10, 5], [5, 10]],
  ['a third tap starts a new range', true, {}, [10, 5, 20], undefined],
  ['a second tap on the start clears the start', true, {}, [10, 10, 12], undefined],
  ['a second tap after a change of view completes a range of one day', true, {}, [10, 'change view', 10], [10, 10]],
  ['an initial range counts as picked', true, { start: march(5), end: march(10) }, [], [5, 10]],
  [
    'a tap on the start of an initial range starts a new range',
    true,
    { start: march(5), end: march(10), tapped: march(5) },
    [5],
    undefined,
  ],
  ['a second day replaces the first', false, {}, [10, 15], [15]],
  ['a second tap on the date clears the date', false, {}, [10, 10], undefined],
  [
    'a tap on the day of an initial date with a time picks that day',
    false,
    { start: march(5, 14), tapped: march(5, 14) },
    [5],
    [5],
  ],
  ['a change of view keeps the date', false, {}, [10, 'change view'], [10]],
])('taps on days pick a date or a range: %s', (_, range, given, taps, days) => {
  const selection = taps.reduce<Selection>(
    (before, tap) => (tap === 'change view' ? changeView(before) : tapDay(before, march(tap), range)),
    given,
  );
  expect(completeSelection(selection, range, false)?.map((date) => date.getDate())).toEqual(days);
});

test('one tap is enough to pick a range if a range can be a single day', () => {
  expect(completeSelection(tapDay({}, march(20), true), true, true)).toEqual([march(20), march(20)]);
});
