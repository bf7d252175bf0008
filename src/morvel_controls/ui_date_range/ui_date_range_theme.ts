// The theme of date fields that open the calendar sheet.
import type { InputKind } from '~/ravel_app/controls/masks/input_kinds';
import type { UiInputTheme } from '~/ravel_app/controls/ui_input/ui_input_theme';
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiDateRangeTheme = defineTheme('UiDateRangeTheme', {
  /** Whether the field is only an icon, without text. */
  iconOnly: data(false),
  icon: data('calendar'),
  iconColor: cssValue('var(--app-secondary-text-color)'),
  /** Size of the icon next to the text. */
  iconSize: data(24),
  inputTheme: data<UiInputTheme>(),
  /** Type of the text field. By default "date" for a single date, and "textarea" for two, which may need two lines. */
  inputType: data<InputKind>(),
});
export type UiDateRangeTheme = SettingsOf<typeof UiDateRangeTheme>;
