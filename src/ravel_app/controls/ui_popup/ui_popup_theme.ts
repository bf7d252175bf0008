// The look of the lists that open at controls.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiPopupTheme = defineTheme('UiPopupTheme', {
  /** These three move the list from its place at the control. */
  left: px(0),
  right: px(0),
  top: px(0),
  /** Of the rows. More of them scroll. */
  maxHeight: px(250),
  borderRadius: cssValue('2px'),
  /** Around the rows: scrolls with them, and stays. */
  listPadding: cssValue('8px 0'),
  contentPadding: cssValue('0'),
  backgroundColor: cssValue('var(--app-card-color, #fff)'),
  elevation: px(8),
  shadowColor: cssValue('rgb(0 0 0 / 30%)'),
});
export type UiPopupTheme = SettingsOf<typeof UiPopupTheme>;
