// Theme of date fields and of their dialog.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/** For unset settings, the field uses the theme of selects, and the dialog uses the application's colours. */
export const UiDatePickerTheme = defineTheme('UiDatePickerTheme', {
  height: px(),
  padding: data<string>(),
  /** Padding above and below the text. */
  verticalPadding: px(12),
  icon: data('arrow_drop_down'),
  iconSize: data(20),
  iconColor: data<string>(),
  focusIconColor: cssValue(),
  lineColor: data<string>(),
  focusLineColor: data<string>(),
  /** The background, light or dark, for which the browser draws its own parts of the dialog, such as the caret. */
  brightness: data<'light' | 'dark'>(),
  /** Colours of the dialog and of its texts. */
  surfaceColor: data<string>(),
  onSurfaceColor: data<string>(),
  /** Primary colour in the dialog, and colour of the texts on it. */
  primaryColor: data<string>(),
  onPrimaryColor: data<string>(),
  /** Colour behind the month's name and the arrows beside it. */
  primaryContainerColor: data<string>(),
  /** Colour of the buttons at the bottom. */
  secondaryColor: data<string>(),
  /** Colours of the text field for typing a day, of its text, and of its error message. */
  backgroundColor: data<string>(),
  onBackgroundColor: data<string>(),
  errorColor: data<string>(),
});
export type UiDatePickerTheme = SettingsOf<typeof UiDatePickerTheme>;
