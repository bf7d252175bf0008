// Theme of the cells in all calendars.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CalendarItemTheme = defineTheme('CalendarItemTheme', {
  /** Size and weight of the text. Not used for months and years in calendars that show one page at a time. */
  fontSize: px(14),
  fontWeight: cssValue(500),
  /** Background of the days in a range, and of the cell under the mouse. */
  hoverColor: cssValue(),
  selectedColor: cssValue(),
});
export type CalendarItemTheme = SettingsOf<typeof CalendarItemTheme>;
