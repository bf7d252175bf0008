// Theme of the days, months and years in all calendars.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CalendarItemTheme = defineTheme('CalendarItemTheme', {
  /** Size and weight of the text. Not used by `PagedCalendar` for months and years. */
  fontSize: px(14),
  fontWeight: cssValue(500),
  /** Background of a selected range, and of the day, month or year under the mouse. */
  hoverColor: cssValue(),
  selectedColor: cssValue(),
});
export type CalendarItemTheme = SettingsOf<typeof CalendarItemTheme>;
