// Calculations with calendar dates in local time.

/**
 * Months count from 1. A value that is out of range runs over, so 31 April becomes 1 May. Unlike the `Date`
 * constructor, this function doesn't turn the year 23 into 1923.
 */
export function localDate(year: number, month: number, day: number, hours = 0, minutes = 0, seconds = 0): Date {
  const date = new Date(0);
  date.setFullYear(year, month - 1, day);
  date.setHours(hours, minutes, seconds, 0);
  return date;
}

/** Returns the number of days in the date's month. */
export const calculateDateInMoth = (date: Date) => localDate(date.getFullYear(), date.getMonth() + 2, 0).getDate();

export const yearDelta = (first: Date, second: Date) => second.getFullYear() - first.getFullYear();

export function addYearToYearDate(date: Date, years: number): Date {
  return localDate(date.getFullYear() + years, date.getMonth() + 1, date.getDate());
}

export const addDecadeToDecadeYear = (date: Date, decades: number) => addYearToYearDate(date, 10 * decades);

/** Returns the same day in each of the ten years of the date's decade, and in the first year of the next decade. */
export function findDecade(date?: Date): Date[] {
  return date ? Array.from({ length: 11 }, (_, year) => addYearToYearDate(date, year - (date.getFullYear() % 10))) : [];
}

/** Returns the number of whole decades between the dates, each counted as 3,650 days. */
export function decadeDelta(first: Date, second: Date): number {
  return Math.floor(Math.abs(second.getTime() - first.getTime()) / (3650 * 24 * 60 * 60 * 1000));
}
