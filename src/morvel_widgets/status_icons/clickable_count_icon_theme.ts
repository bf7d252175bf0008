// The look of the icon with a number of unread messages.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const ClickableCountIconTheme = defineTheme('ClickableCountIconTheme', {
  badgeColor: cssValue('rgb(0 0 0 / 26%)'),
  badgePadding: cssValue('2px'),
  /** The badge is at least this wide and high. */
  badgeSize: px(),
  badgeRight: px(0),
  countColor: cssValue('white'),
  /** Around the icon and its badge: what can be tapped too, and what can't. */
  padding: cssValue('0'),
  margin: cssValue('0'),
});
