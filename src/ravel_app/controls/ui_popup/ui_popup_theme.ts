// Theme of dropdown lists.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiPopupTheme = defineTheme('UiPopupTheme', {
  /**
   * Distances in pixels from the list's usual position: `left` moves the list to the right, `right` to the left, `top`
   * down.
   */
  left: px(0),
  right: px(0),
  top: px(0),
  /** Approximate maximum height of the rows. A longer list scrolls. */
  maxHeight: px(250),
  borderRadius: cssValue('2px'),
  /** Paddings around the rows. `listPadding` scrolls with the rows, `contentPadding` doesn't. */
  listPadding: cssValue('8px 0'),
  contentPadding: cssValue('0'),
  backgroundColor: cssValue('var(--app-card-color, #fff)'),
  elevation: px(8),
  shadowColor: cssValue('rgb(0 0 0 / 30%)'),
});
export type UiPopupTheme = SettingsOf<typeof UiPopupTheme>;
