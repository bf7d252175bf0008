// Calendar arithmetic on local dates.

/** Months count from 1; values out of range run on. Unlike the `Date` constructor it takes the year 23 as written. */
export function localDate(year: number, month: number, day: number, hours = 0, minutes = 0, seconds = 0): Date {
  const date = new Date(0);
  date.setFullYear(year, month - 1, day);
  date.setHours(hours, minutes, seconds, 0);
  return date;
}

/** The number of days in the date's month. */
export const calculateDateInMoth = (date: Date) => localDate(date.getFullYear(), date.getMonth() + 2, 0).getDate();

export const yearDelta = (first: Date, second: Date) => second.getFullYear() - first.getFullYear();

export function addYearToYearDate(date: Date, years: number): Date {
  return localDate(date.getFullYear() + years, date.getMonth() + 1, date.getDate());
}

export const addDecadeToDecadeYear = (date: Date, decades: number) => addYearToYearDate(date, 10 * decades);

/** The date in each year of its decade and in the first year of the next. */
export function findDecade(date?: Date): Date[] {
  return date ? Array.from({ length: 11 }, (_, year) => addYearToYearDate(date, year - (date.getFullYear() % 10))) : [];
}

/** Whole spans of 3,650 days between the dates. */
export function decadeDelta(first: Date, second: Date): number {
  return Math.floor(Math.abs(second.getTime() - first.getTime()) / (3650 * 24 * 60 * 60 * 1000));
}
