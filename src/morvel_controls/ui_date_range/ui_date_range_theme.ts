// The look of date fields that open the calendar sheet.
import type { InputKind } from '~/ravel_app/controls/masks/input_kinds';
import type { UiInputTheme } from '~/ravel_app/controls/ui_input/ui_input_theme';
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiDateRangeTheme = defineTheme('UiDateRangeTheme', {
  /** The field is an icon without a text. */
  iconOnly: data(false),
  icon: data('calendar'),
  iconColor: cssValue('var(--app-secondary-text-color)'),
  /** Beside a text. */
  iconSize: data(24),
  inputTheme: data<UiInputTheme>(),
  /** The kind of the text field. Unset, a single date is typed as "date", and two as a text that may need two lines. */
  inputType: data<InputKind>(),
});
export type UiDateRangeTheme = SettingsOf<typeof UiDateRangeTheme>;
