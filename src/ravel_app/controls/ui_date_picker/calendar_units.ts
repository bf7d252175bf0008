// What the grids of a calendar hold: the days of a month, the months of a year or the years of a decade.

export type CalendarViewType = 'day' | 'month' | 'year';
/** Both days can be picked themselves. */
export type Bounds = { readonly min: Date; readonly max: Date };

type Unit = {
  /** The grids are numbered without gaps. */
  gridOf(date: Date): number;
  /** The first day of each cell. */
  cells(grid: number): Date[];
  /** The same for all days of a cell, and more for those of later ones. */
  cellOf(date: Date): number;
  columns: number;
  /** In pixels, like `headerHeight`. */
  rowHeight: number;
  rows(grid: number): number;
  /** The row that the date's cell stands in. */
  rowOf(date: Date): number;
  /** The first and the last cell of the grid that can be picked, if the grid has them. */
  limits(bounds: Bounds, grid: number, paged: boolean): [number, number];
};

export const headerHeight = 44;

const yearOf = (date: Date) => date.getFullYear();
const monthOf = (date: Date) => yearOf(date) * 12 + date.getMonth();
const dayOf = (date: Date) => monthOf(date) * 31 + date.getDate();
const decadeOf = (date: Date) => Math.floor(yearOf(date) / 10);

/** Counts from a year that the constructor doesn't take for one of the twentieth century. */
const dayIn = (month: number, day: number) => new Date(2000, month - 24_000, day);
const nextDay = (date: Date, step: number) => dayIn(monthOf(date), date.getDate() + step);

/**
 * The month's first day in days since a Monday. A list asks it of thousands of months at once, for which `Date` is too
 * slow. Years begin in March here, so that a leap day is the last of its year.
 */
function startOf(month: number): number {
  const year = Math.floor((month - 2) / 12);
  const leapDays = Math.floor(year / 4) - Math.floor(year / 100) + Math.floor(year / 400);
  return 365 * year + leapDays + Math.floor((153 * (month - 2 - 12 * year) + 2) / 5) + 2;
}
/** The empty cells before a month's first day: weeks begin on Monday. */
export const daysBefore = (month: number) => startOf(month) % 7;
const daysIn = (month: number) => startOf(month + 1) - startOf(month);

export const units: Readonly<Record<CalendarViewType, Unit>> = {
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
    // A month with only its last day, or on a page its first, within the bounds is reached through the days alone.
    limits: ({ min, max }, _year, paged) =>
      paged ? [monthOf(min), monthOf(nextDay(max, -1))] : [monthOf(nextDay(min, 1)), monthOf(max)],
  },
  year: {
    gridOf: decadeOf,
    // With the years around the decade, which only a page lets pick.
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
