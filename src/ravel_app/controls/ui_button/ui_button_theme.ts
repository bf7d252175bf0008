// How action buttons look.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/** A button without an action takes the settings for "readOnly", a light one those for "light_readOnly". */
export const UiButtonTheme = defineTheme('UiButtonTheme', {
  textColor: cssValue('inherit'),
  backgroundColor: cssValue('transparent'),
  hoverColor: cssValue(),
  /** A button's own colour shows only where the declared look has a border. */
  borderColor: cssValue(),
  borderRadius: px(0),
  padding: cssValue('6px 12px'),
  /** With its unit, such as "100%"; unset, a button is as wide as its text. */
  width: cssValue(),
  minWidth: px(88),
  /** The least one: a long text makes the button higher, up to `maxHeight`. */
  height: px(44),
  maxHeight: px(),
  /** False gives a filled button a shadow. */
  elevationZero: data(true),
  textSize: px(),
  titleWeight: cssValue<number>(),
});
export type UiButtonTheme = SettingsOf<typeof UiButtonTheme>;
