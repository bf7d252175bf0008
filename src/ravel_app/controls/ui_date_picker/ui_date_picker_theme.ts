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
  /** Of the dialog: the caret and whatever else the browser draws in it follow. */
  brightness: data<'light' | 'dark'>(),
  /** Of the dialog, and of its texts. */
  surfaceColor: data<string>(),
  onSurfaceColor: data<string>(),
  /** Of the chosen day, and of its text. */
  primaryColor: data<string>(),
  onPrimaryColor: data<string>(),
  /** Behind the month's name and the arrows beside it. */
  primaryContainerColor: data<string>(),
  /** Of the actions below. */
  secondaryColor: data<string>(),
  /** Of the field in which a day is typed, of its text, and of the text that says why the day can't be taken. */
  backgroundColor: data<string>(),
  onBackgroundColor: data<string>(),
  errorColor: data<string>(),
});
export type UiDatePickerTheme = SettingsOf<typeof UiDatePickerTheme>;
