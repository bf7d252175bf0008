// The look of field labels.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiLabelTheme = defineTheme('UiLabelTheme', {
  padding: cssValue('0'),
  fontWeight: cssValue(700),
  color: cssValue(),
  /** That of the text around it when unset. */
  fontSize: px(),
  alignment: cssValue<'left' | 'center' | 'right'>('left'),
});
export type UiLabelTheme = SettingsOf<typeof UiLabelTheme>;
