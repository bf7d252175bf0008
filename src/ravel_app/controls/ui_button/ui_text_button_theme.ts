// Theme of buttons that look like links.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiTextButtonTheme = defineTheme('UiTextButtonTheme', {
  textColor: cssValue('inherit'),
  textSize: px(),
  fontWeight: cssValue<number>(500),
  hideIcon: data(false),
  iconSize: data(24),
  /** Minimum width of the space for the icon, which is centred in it. */
  iconWidth: px(34),
  /** Whether the icon stands before the text. */
  iconFirst: data(false),
  iconSpacing: px(0),
});
export type UiTextButtonTheme = SettingsOf<typeof UiTextButtonTheme>;
