// How date fields with a dialog look, and the dialog's colours.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/** What is unset is as in selects, and in the dialog as everywhere in the application. */
export const UiDatePickerTheme = defineTheme('UiDatePickerTheme', {
  height: px(),
  padding: data<string>(),
  /** Above and below the text: a large one makes the field higher. */
  verticalPadding: px(12),
  icon: data('arrow_drop_down'),
  iconSize: data(20),
  iconColor: data<string>(),
  focusIconColor: cssValue(),
  lineColor: data<string>(),
  focusLineColor: data<string>(),
  /** Of the chosen day, and of its text. */
  primaryColor: data<string>(),
  onPrimaryColor: data<string>(),
  /** Of the dialog, and of its texts. */
  surfaceColor: data<string>(),
  onSurfaceColor: data<string>(),
});
export type UiDatePickerTheme = SettingsOf<typeof UiDatePickerTheme>;
