// Theme for the size of switches. `UiCheckboxTheme` sets the colours of the label and of a switch that is on.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const UiSwitchTheme = defineTheme('UiSwitchTheme', {
  /** Padding around the switch and its label. */
  padding: cssValue('8px'),
  width: px(36),
  height: px(20),
  /** Diameter of the moving dot while the switch is on. */
  innerSize: px(14),
});
