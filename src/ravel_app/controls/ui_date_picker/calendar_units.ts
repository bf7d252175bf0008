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

/** In days since a Thursday. Weekdays are the same in every time zone, and this is much quicker than local dates. */
const startOf = (month: number) => Date.UTC(2000, month - 24_000, 1) / 86_400_000;
/** The empty cells before a month's first day, in weeks that begin on Monday. */
export const daysBefore = (month: number) => (((startOf(month) + 3) % 7) + 7) % 7;
const daysIn = (month: number) => startOf(month + 1) - startOf(month);

export const units: Readonly<Record<CalendarViewType, Unit>> = {
  day: {
    gridOf: monthOf,
    cells: (month) => Array.from({ length: daysIn(month) }, (_, day) => dayIn(month, day + 1)),
    cellOf: dayOf,
    columns: 7,
    rowHeight: 44,
    rows: (month) => Math.ceil((daysBefore(month) + daysIn(month)) / 7),
    limits: ({ min, max }) => [dayOf(min), dayOf(max)],
  },
  month: {
    gridOf: yearOf,
    cells: (year) => Array.from({ length: 12 }, (_, month) => dayIn(year * 12 + month, 1)),
    cellOf: monthOf,
    columns: 3,
    rowHeight: 72,
    rows: () => 4,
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
    limits: ({ min, max }, decade, paged) =>
      paged ? [yearOf(min), yearOf(max)] : [Math.max(yearOf(min), decade * 10), Math.min(yearOf(max), decade * 10 + 9)],
  },
};
