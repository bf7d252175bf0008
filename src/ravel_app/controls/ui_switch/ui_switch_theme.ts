// Theme for the size of switches. Their colours come from `UiCheckboxTheme`.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const UiSwitchTheme = defineTheme('UiSwitchTheme', {
  /** Padding around the switch and its label. */
  padding: cssValue('8px'),
  width: px(36),
  height: px(20),
  /** Diameter of the moving dot. */
  innerSize: px(14),
});
