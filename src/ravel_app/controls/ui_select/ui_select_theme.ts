// The look of selects.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiSelectTheme = defineTheme('UiSelectTheme', {
  /** The line below the select. */
  lineColor: cssValue('#f3f3f3'),
  focusLineColor: cssValue('#9e9e9e'),
  valueColor: cssValue(),
  /** The colour of the text while nothing is chosen. */
  placeholderColor: cssValue(),
  /** How many lines of text the closed select shows. */
  maxLines: cssValue(1),
  icon: data('arrow_down'),
  iconColor: cssValue(),
  fontSize: px(),
  fontWeight: cssValue<number>(),
  padding: cssValue('0'),
  /** Of the texts in the list. */
  color: cssValue(),
  /** The chosen row begins with a dot, in this colour. */
  markSelected: data<boolean>(),
  hoverColor: cssValue(),
});
export type UiSelectTheme = SettingsOf<typeof UiSelectTheme>;
