// The theme of the calendar sheet.
import { data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CalendarTheme = defineTheme('CalendarTheme', {
  /** Whether the sheet's content stays clear of the system bars. */
  withSafeArea: data(true),
});
export type CalendarTheme = SettingsOf<typeof CalendarTheme>;
