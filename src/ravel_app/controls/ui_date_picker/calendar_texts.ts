// The names of months and weekdays in calendars.
import type { CalendarViewType } from './calendar_grids';

const months = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
];
const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];

export type CalendarTexts = ReturnType<typeof calendarTexts>;

/**
 * Looks up the names of months and weekdays in the application's texts, once for the whole calendar. `Intl` isn't used,
 * because it takes 50 ms or more to format its first date.
 */
export function calendarTexts(l10n: (key: string) => string) {
  const monthNames = months.map((month) => l10n(`calendar.months.${month}`));
  const monthsInGenitive = months.map((month) => l10n(`months.${month}`));
  const monthName = (date: Date) => monthNames[date.getMonth()] ?? '';
  return {
    weekdays: weekdays.map((day) => l10n(`calendar.shortDaysWeek.${day}`)),
    /** Returns the visible text of a day, month or year. */
    cell(view: CalendarViewType, date: Date): string {
      if (view === 'day') return String(date.getDate());
      return view === 'month' ? monthName(date) : String(date.getFullYear());
    },
    /** Returns the text that screen readers read for a day, month or year. */
    spoken(view: CalendarViewType, date: Date): string {
      if (view === 'day') return `${date.getDate()} ${monthsInGenitive[date.getMonth()]} ${date.getFullYear()}`;
      return view === 'month' ? `${monthName(date)} ${date.getFullYear()}` : String(date.getFullYear());
    },
  };
}
