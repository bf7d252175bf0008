// Days in words, and what lists by day need to compare them.
import { addDecadeToDecadeYear } from '~/ravel_app/date_utils/date_utils';

const months = 'january february march april may june july august september october november december'.split(' ');
const weekDays = 'sunday monday tuesday wednesday thursday friday saturday'.split(' ');

/** "05 марта 2023, ср", without the year if it is the current one. The words are the page's. */
export function toDateText(translate: (key: string) => string, date: Date): string {
  const day = String(date.getDate()).padStart(2, '0');
  const month = translate(`months.${months[date.getMonth()]}`);
  const year = date.getFullYear() === new Date().getFullYear() ? '' : ` ${date.getFullYear()}`;
  return `${day} ${month}${year}, ${translate(`weekDays.${weekDays[date.getDay()]}`)}`;
}

export const isSameDate = (first: Date, second: Date) => first.toDateString() === second.toDateString();

/** The day 120 months earlier, at midnight. */
export const subtractMonths = (date: Date) => addDecadeToDecadeYear(date, -1);
