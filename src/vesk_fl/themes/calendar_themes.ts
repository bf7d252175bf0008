// The bank's look of the calendars and date fields.
import { UiDateRangeTheme } from '~/morvel_controls/ui_date_range/ui_date_range_theme';
import { CalendarItemTheme } from '~/ravel_app/controls/ui_date_picker/calendar_item_theme';

export const calendarThemes = [
  UiDateRangeTheme.with({ iconColor: 'var(--app-primary-color)' }),
  // A tenth of the accent: it serves on light and on dark cards.
  CalendarItemTheme.with({ hoverColor: 'rgb(234 65 127 / 10%)', selectedColor: 'var(--app-primary-color)' }),
];
