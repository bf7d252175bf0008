// Theme of field labels.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiLabelTheme = defineTheme('UiLabelTheme', {
  padding: cssValue('0'),
  fontWeight: cssValue(700),
  color: cssValue(),
  /** When unset, the label is as large as the surrounding text. */
  fontSize: px(),
  alignment: cssValue<'left' | 'center' | 'right'>('left'),
});
export type UiLabelTheme = SettingsOf<typeof UiLabelTheme>;
