// Theme of action buttons.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/**
 * A button without `onPressed` also uses the settings declared for "readOnly". If the key of its theme contains
 * "light", it uses those for "light_readOnly" instead.
 */
export const UiButtonTheme = defineTheme('UiButtonTheme', {
  textColor: cssValue('inherit'),
  backgroundColor: cssValue('transparent'),
  hoverColor: cssValue(),
  /** A colour in the button's own `theme` is ignored if the declared theme has no border colour. */
  borderColor: cssValue(),
  borderRadius: px(0),
  padding: cssValue('6px 12px'),
  /** CSS width, such as "100%". When unset, the button is as wide as its text. */
  width: cssValue(),
  minWidth: px(88),
  /** Minimum height. A long text makes the button higher, up to `maxHeight`. */
  height: px(44),
  maxHeight: px(),
  /** False gives a filled button a shadow. */
  elevationZero: data(true),
  textSize: px(),
  titleWeight: cssValue<number>(),
});
export type UiButtonTheme = SettingsOf<typeof UiButtonTheme>;
