// The look of selects.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiSelectTheme = defineTheme('UiSelectTheme', {
  /** The line below the select. */
  lineColor: cssValue('#f3f3f3'),
  focusLineColor: cssValue('#9e9e9e'),
  valueColor: cssValue(),
  /** The colour of the text while nothing is chosen. */
  placeholderColor: cssValue(),
  iconColor: cssValue(),
  fontSize: px(),
  padding: cssValue('0'),
});
export type UiSelectTheme = SettingsOf<typeof UiSelectTheme>;
