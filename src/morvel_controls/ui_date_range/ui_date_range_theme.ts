// The look of date fields that open the calendar sheet.
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiDateRangeTheme = defineTheme('UiDateRangeTheme', {
  /** The field is a calendar icon without a text. */
  iconOnly: data(false),
  iconColor: cssValue('var(--app-secondary-text-color)'),
});
export type UiDateRangeTheme = SettingsOf<typeof UiDateRangeTheme>;
