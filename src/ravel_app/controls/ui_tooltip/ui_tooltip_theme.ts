// The look of the icons that explain a field, and of the sheet with the explanation.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiTooltipTheme = defineTheme('UiTooltipTheme', {
  icon: data('information'),
  iconPadding: cssValue('0'),
  titleFontSize: px(16),
  /** Of the title. */
  textColor: cssValue(),
  mobileContentPadding: px(16),
  /** Between the text and the button. */
  mobileButtonSpacer: px(16),
  mobileBorderRadius: px(6),
  /** The button stays clear of the system's bar. */
  useSafeArea: data(true),
});
export type UiTooltipTheme = SettingsOf<typeof UiTooltipTheme>;
