// Theme of the icon that shows the number of unread notifications.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const ClickableCountIconTheme = defineTheme('ClickableCountIconTheme', {
  badgeColor: cssValue('rgb(0 0 0 / 26%)'),
  badgePadding: cssValue('2px'),
  /** The height and minimum width of the badge. */
  badgeSize: px(),
  badgeRight: px(0),
  countColor: cssValue('white'),
  /** Space around the icon and its badge. The padding can be tapped, the margin can't. */
  padding: cssValue('0'),
  margin: cssValue('0'),
});
