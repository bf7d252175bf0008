// The grids of a calendar. A grid contains the days of a month, the months of a year or the years of a decade. Each of
// these days, months or years is a "cell".

export type CalendarViewType = 'day' | 'month' | 'year';
/** The first and the last day that can be picked. */
export type Bounds = { readonly min: Date; readonly max: Date };

type Unit = {
  /**
   * Returns the number of the grid that contains the date. Consecutive grids have consecutive numbers. The grid of 2024
   * with its twelve months has the number 2024.
   */
  gridOf(date: Date): number;
  /** Returns the first day of each cell in the grid. */
  cells(grid: number): Date[];
  /** Returns a number that is the same for all dates in one cell and greater for later cells. */
  cellOf(date: Date): number;
  columns: number;
  /** In pixels, like `headerHeight`. */
  rowHeight: number;
  rows(grid: number): number;
  /** Returns the index of the grid's row that contains the date. */
  rowOf(date: Date): number;
  /**
   * Returns the first and the last cell that can be picked, as numbers from `cellOf`. These cells can be outside the
   * grid. `paged` is true if the calendar shows one grid at a time, false if it is a scrolling list of grids.
   */
  limits(bounds: Bounds, grid: number, paged: boolean): [number, number];
};

export const headerHeight = 44;

const yearOf = (date: Date) => date.getFullYear();
const monthOf = (date: Date) => yearOf(date) * 12 + date.getMonth();
const dayOf = (date: Date) => monthOf(date) * 31 + date.getDate();
const decadeOf = (date: Date) => Math.floor(yearOf(date) / 10);

/**
 * `month` counts from January of year 0. The date is calculated from 2000, because the constructor reads the years 0 to
 * 99 as 1900 to 1999.
 */
const dayIn = (month: number, day: number) => new Date(2000, month - 24_000, day);
const addDays = (date: Date, days: number) => dayIn(monthOf(date), date.getDate() + days);

/**
 * Returns the number of days from a fixed Monday to the first day of the month. A scrolling calendar calls this for
 * thousands of months at once, for which `Date` is too slow. The calculation starts each year in March, so that a leap
 * day is the last day of its year.
 */
function startOf(month: number): number {
  const year = Math.floor((month - 2) / 12);
  const leapDays = Math.floor(year / 4) - Math.floor(year / 100) + Math.floor(year / 400);
  return 365 * year + leapDays + Math.floor((153 * (month - 2 - 12 * year) + 2) / 5) + 2;
}
/** Number of empty cells before the month's first day. Weeks begin on Monday. */
export const daysBefore = (month: number) => startOf(month) % 7;
const daysIn = (month: number) => startOf(month + 1) - startOf(month);

export const calendarGrids: Readonly<Record<CalendarViewType, Unit>> = {
  day: {
    gridOf: monthOf,
    cells: (month) => Array.from({ length: daysIn(month) }, (_, day) => dayIn(month, day + 1)),
    cellOf: dayOf,
    columns: 7,
    rowHeight: 44,
    rows(month) {
      const start = startOf(month);
      return Math.ceil((startOf(month + 1) - start + (start % 7)) / 7);
    },
    rowOf: (date) => Math.floor((daysBefore(monthOf(date)) + date.getDate() - 1) / 7),
    limits: ({ min, max }) => [dayOf(min), dayOf(max)],
  },
  month: {
    gridOf: yearOf,
    cells: (year) => Array.from({ length: 12 }, (_, month) => dayIn(year * 12 + month, 1)),
    cellOf: monthOf,
    columns: 3,
    rowHeight: 72,
    rows: () => 4,
    rowOf: (date) => Math.floor(date.getMonth() / 3),
    // One month can't be picked although it contains an allowed day:
    // - in a paged calendar, the last month if only its first day is allowed
    // - in a scrolling calendar, the first month if only its last day is allowed
    // The customer can still go to the days of this month from the days of the month beside it.
    limits: ({ min, max }, _year, paged) =>
      paged ? [monthOf(min), monthOf(addDays(max, -1))] : [monthOf(addDays(min, 1)), monthOf(max)],
  },
  year: {
    gridOf: decadeOf,
    // Returns the ten years of the decade, the year before and the year after. These two years can be picked only in a
    // paged calendar.
    cells: (decade) => Array.from({ length: 12 }, (_, year) => dayIn((decade * 10 + year - 1) * 12, 1)),
    cellOf: yearOf,
    columns: 3,
    rowHeight: 72,
    rows: () => 4,
    rowOf: (date) => Math.floor(((yearOf(date) % 10) + 1) / 3),
    limits: ({ min, max }, decade, paged) =>
      paged ? [yearOf(min), yearOf(max)] : [Math.max(yearOf(min), decade * 10), Math.min(yearOf(max), decade * 10 + 9)],
  },
};
