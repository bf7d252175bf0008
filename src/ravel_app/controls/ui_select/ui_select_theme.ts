// Theme of selects.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiSelectTheme = defineTheme('UiSelectTheme', {
  /** Colour of the line below the select. */
  lineColor: cssValue('#f3f3f3'),
  focusLineColor: cssValue('#9e9e9e'),
  valueColor: cssValue(),
  /** Colour of the text while nothing is selected. Also that of the selected value if `valueColor` is unset. */
  placeholderColor: cssValue(),
  /** Maximum number of text lines in the closed select. */
  maxLines: cssValue(1),
  icon: data('arrow_down'),
  iconColor: cssValue(),
  fontSize: px(),
  fontWeight: cssValue<number>(),
  padding: cssValue('0'),
  /** Colour of the texts in the list. */
  color: cssValue(),
  /** Whether the selected row begins with a dot. `hoverColor` is the colour of that dot. */
  markSelected: data<boolean>(),
  hoverColor: cssValue(),
});
export type UiSelectTheme = SettingsOf<typeof UiSelectTheme>;
