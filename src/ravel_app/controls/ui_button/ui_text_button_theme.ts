// How text links look.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiTextButtonTheme = defineTheme('UiTextButtonTheme', {
  textColor: cssValue('inherit'),
  textSize: px(),
  fontWeight: cssValue<number>(500),
  iconSize: data(24),
  /** Whether the icon stands before the text. */
  iconFirst: data(false),
  iconSpacing: px(0),
});
export type UiTextButtonTheme = SettingsOf<typeof UiTextButtonTheme>;
