// How large switches are; their colour is that of check boxes.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const UiSwitchTheme = defineTheme('UiSwitchTheme', {
  /** Around the switch and its label. */
  padding: cssValue('8px'),
  width: px(36),
  height: px(20),
  /** Of the dot that moves. */
  innerSize: px(14),
});
