// The grids of the calendars: the cells that they contain, and the cells that can be picked.
import { expect, test } from 'vitest';
import { type CalendarViewType, calendarGrids, daysBefore } from './calendar_grids';

test('every month from 1900 to 2100 has the right days, first weekday and number of weeks', () => {
  for (let month = 1900 * 12; month < 2101 * 12; month++) {
    const days = calendarGrids.day.cells(month);
    const [first, last] = [days[0], days.at(-1)] as [Date, Date];
    const column = (first.getDay() + 6) % 7;
    const shown = [
      first.getFullYear() * 12 + first.getMonth(),
      first.getDate(),
      daysBefore(month),
      calendarGrids.day.rows(month),
    ];
    expect(shown).toEqual([month, 1, column, Math.ceil((column + last.getDate()) / 7)]);
    expect(new Date(last.getFullYear(), last.getMonth(), last.getDate() + 1).getDate()).toBe(1);
  }
});

const pickable = (view: CalendarViewType, shown: Date, min: Date, max: Date, paged = false) => {
  const { gridOf, cells, cellOf, limits } = calendarGrids[view];
  const [first, last] = limits({ min, max }, gridOf(shown), paged);
  const open = cells(gridOf(shown)).filter((date) => first <= cellOf(date) && cellOf(date) <= last);
  const part = { day: 'getDate', month: 'getMonth', year: 'getFullYear' } as const;
  const numbers = open.map((date) => date[part[view]]() + (view === 'month' ? 1 : 0));
  return numbers.length > 0 ? `${numbers[0]}-${numbers.at(-1)}` : '';
};
const day = (year: number, month: number, date: number, hours = 0) => new Date(year, month - 1, date, hours);

test('the first and the last allowed day can be picked, even if the bounds include a time of day', () => {
  expect(pickable('day', day(2024, 3, 1), day(2024, 3, 10, 15), day(2024, 3, 20))).toBe('10-20');
  expect(pickable('day', day(2024, 4, 1), day(2024, 3, 10, 15), day(2024, 3, 20))).toBe('');
});

test.each([
  ['month', day(2024, 3, 31), day(2024, 6, 1), '4-6', '3-5'],
  ['month', day(2010, 1, 1), day(2030, 1, 1), '1-12', '1-12'],
  ['year', day(2010, 1, 1), day(2030, 1, 1), '2020-2029', '2019-2030'],
  ['year', day(2022, 1, 1), day(2025, 1, 1), '2022-2025', '2022-2025'],
] as const)(
  'picking a %s around 2024, from $1 to $2: a scrolling calendar offers $3, a paged one $4',
  (view, min, max, inScrolling, inPaged) => {
    expect(pickable(view, day(2024, 1, 1), min, max)).toBe(inScrolling);
    expect(pickable(view, day(2024, 1, 1), min, max, true)).toBe(inPaged);
  },
);
