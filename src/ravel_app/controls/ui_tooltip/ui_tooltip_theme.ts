// Theme of the help icons beside fields, and of the sheet with the explanation.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiTooltipTheme = defineTheme('UiTooltipTheme', {
  icon: data('information'),
  iconPadding: cssValue('0'),
  titleFontSize: px(16),
  /** Colour of the title. */
  textColor: cssValue(),
  mobileContentPadding: px(16),
  /** Distance between the text and the button. */
  mobileButtonSpacer: px(16),
  mobileBorderRadius: px(6),
  /** Whether the button stays above the system's navigation bar. */
  useSafeArea: data(true),
});
export type UiTooltipTheme = SettingsOf<typeof UiTooltipTheme>;
