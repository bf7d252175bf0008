// How tab bars look.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiTabsTheme = defineTheme('UiTabsTheme', {
  /** The least height of the bar: 46 pixels when unset, or 72 with icons over the texts. */
  height: px(),
  /** How far the bar reaches beyond what is around it, to the left and to the right. */
  margin: px(0),
  padding: cssValue('0'),
  textSize: px(18),
  fontWeight: cssValue<number>(500),
  /** Of the selected tab. */
  textColor: cssValue('var(--app-text-color)'),
  unselectedTextColor: cssValue('color-mix(in srgb, var(--text-color) 70%, transparent)'),
  /** Around the box of each tab. */
  labelPadding: cssValue('0 16px'),
  /** Inside the box. */
  tabPadding: cssValue('0'),
  borderRadius: px(0),
  tabColor: cssValue('transparent'),
  selectedTabColor: cssValue('transparent'),
  /** The line under the selected tab. */
  indicatorColor: cssValue('#7266f9'),
  indicatorWidth: px(2),
  /** A line along the bottom of the bar. */
  showDivider: data(true),
});
export type UiTabsTheme = SettingsOf<typeof UiTabsTheme>;
