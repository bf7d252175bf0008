// Days in words, and what lists by day need to compare them.
import { addDecadeToDecadeYear } from '~/ravel_app/date_utils/date_utils';

/** "05 марта 2023, ср", without the year if it is the current one. The words are the page's. */
export function toDateText(translate: (key: string) => string, date: Date): string {
  const name = (part: Intl.DateTimeFormatOptions) => date.toLocaleString('en', part).toLowerCase();
  const day = String(date.getDate()).padStart(2, '0');
  const month = translate(`months.${name({ month: 'long' })}`);
  const year = date.getFullYear() === new Date().getFullYear() ? '' : ` ${date.getFullYear()}`;
  return `${day} ${month}${year}, ${translate(`weekDays.${name({ weekday: 'long' })}`)}`;
}

export const isSameDate = (first: Date, second: Date) => first.toDateString() === second.toDateString();

/** The day 120 months earlier, at midnight. */
export const subtractMonths = (date: Date) => addDecadeToDecadeYear(date, -1);
