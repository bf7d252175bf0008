// Theme of tab bars.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiTabsTheme = defineTheme('UiTabsTheme', {
  /** Minimum height of the bar. When unset: 46 pixels, or 72 pixels with icons above the texts. */
  height: px(),
  /** How far the bar extends beyond its parent on the left and on the right. */
  margin: px(0),
  padding: cssValue('0'),
  textSize: px(18),
  fontWeight: cssValue<number>(500),
  /** Text colour of the selected tab. */
  textColor: cssValue('var(--app-text-color)'),
  unselectedTextColor: cssValue('color-mix(in srgb, var(--text-color) 70%, transparent)'),
  /** Padding between a tab's edge and its coloured box. */
  labelPadding: cssValue('0 16px'),
  /** Padding inside the coloured box. */
  tabPadding: cssValue('0'),
  borderRadius: px(0),
  tabColor: cssValue('transparent'),
  selectedTabColor: cssValue('transparent'),
  /** Colour of the line below the selected tab. */
  indicatorColor: cssValue('#7266f9'),
  indicatorWidth: px(2),
  /** Whether there is a line along the bottom of the bar. */
  showDivider: data(true),
});
export type UiTabsTheme = SettingsOf<typeof UiTabsTheme>;
