// How tab bars look.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiTabsTheme = defineTheme('UiTabsTheme', {
  height: px(46),
  textSize: px(18),
  fontWeight: cssValue<number>(500),
  /** Of the selected tab. */
  textColor: cssValue('var(--app-text-color)'),
  unselectedTextColor: cssValue('var(--app-secondary-text-color)'),
  /** Around the box of each tab. */
  labelPadding: cssValue('0 16px'),
  /** Inside the box. */
  tabPadding: cssValue('0'),
  borderRadius: px(0),
  tabColor: cssValue('transparent'),
  selectedTabColor: cssValue('transparent'),
  /** The line under the selected tab. */
  indicatorColor: cssValue('#7266f9'),
  /** A line along the bottom of the bar. */
  showDivider: data(true),
});
export type UiTabsTheme = SettingsOf<typeof UiTabsTheme>;
