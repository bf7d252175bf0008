// How action buttons look.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/** A button without an action takes the settings for "readOnly", a light one those for "light_readOnly". */
export const UiButtonTheme = defineTheme('UiButtonTheme', {
  textColor: cssValue('inherit'),
  backgroundColor: cssValue('transparent'),
  hoverColor: cssValue(),
  borderColor: cssValue(),
  borderRadius: px(0),
  padding: cssValue('6px 12px'),
  /** With its unit, such as "100%"; unset, a button is as wide as its text. */
  width: cssValue(),
  /** The least one: a long text makes the button higher. */
  height: px(44),
  textSize: px(),
  titleWeight: cssValue<number>(),
});
export type UiButtonTheme = SettingsOf<typeof UiButtonTheme>;
