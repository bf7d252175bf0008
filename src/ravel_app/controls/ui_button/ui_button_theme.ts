// Theme of action buttons.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/**
 * A disabled button also uses the settings with the key "readOnly", or "light_readOnly" if the key of its theme
 * contains "light".
 */
export const UiButtonTheme = defineTheme('UiButtonTheme', {
  textColor: cssValue('inherit'),
  backgroundColor: cssValue('transparent'),
  hoverColor: cssValue(),
  /** A border colour in a button's `theme` prop is ignored if the application's theme has no border colour. */
  borderColor: cssValue(),
  borderRadius: px(0),
  padding: cssValue('6px 12px'),
  /** CSS width, such as "100%". Default: "auto". */
  width: cssValue(),
  minWidth: px(88),
  /** Minimum height. Values below 44 count as 44. A long text makes the button higher, up to `maxHeight`. */
  height: px(44),
  maxHeight: px(),
  /** If false, filled buttons have a shadow while they are enabled. */
  elevationZero: data(true),
  textSize: px(),
  titleWeight: cssValue<number>(),
});
export type UiButtonTheme = SettingsOf<typeof UiButtonTheme>;
