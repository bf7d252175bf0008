// Dates as text, and helpers for lists that are grouped by day.
import { addDecadeToDecadeYear } from '~/ravel_app/date_utils/date_utils';

const months = 'january february march april may june july august september october november december'.split(' ');
const weekDays = 'sunday monday tuesday wednesday thursday friday saturday'.split(' ');

/**
 * Returns a text such as "05 марта 2023, ср", without the year if it is the current one. `translate` looks up the names
 * of months and weekdays among the page's texts.
 */
export function toDateText(translate: (key: string) => string, date: Date): string {
  const day = String(date.getDate()).padStart(2, '0');
  const month = translate(`months.${months[date.getMonth()]}`);
  const year = date.getFullYear() === new Date().getFullYear() ? '' : ` ${date.getFullYear()}`;
  return `${day} ${month}${year}, ${translate(`weekDays.${weekDays[date.getDay()]}`)}`;
}

export const isSameDate = (first: Date, second: Date) => first.toDateString() === second.toDateString();

/** Despite its name, returns midnight of the same day ten years earlier. */
export const subtractMonths = (date: Date) => addDecadeToDecadeYear(date, -1);
