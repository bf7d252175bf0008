// The frame of the calendar sheet.
import { data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CalendarTheme = defineTheme('CalendarTheme', {
  /** The sheet keeps its content clear of the system's bars. */
  withSafeArea: data(true),
});
export type CalendarTheme = SettingsOf<typeof CalendarTheme>;
