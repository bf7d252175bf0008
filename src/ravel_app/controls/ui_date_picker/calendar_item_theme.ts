// The look of the cells in all calendars.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CalendarItemTheme = defineTheme('CalendarItemTheme', {
  /** Months and years on a page between arrows keep a size and weight of their own. */
  fontSize: px(14),
  fontWeight: cssValue(500),
  /** Behind the days of a range, and of a cell under the mouse. */
  hoverColor: cssValue(),
  selectedColor: cssValue(),
});
export type CalendarItemTheme = SettingsOf<typeof CalendarItemTheme>;
