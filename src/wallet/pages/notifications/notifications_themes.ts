// The looks of the notifications page and of one notification.
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const NotificationsTheme = defineTheme('NotificationsTheme', {
  /** The page begins with the rounded edge of a card. */
  useSubstrate: data(true),
  /** A line between two notifications of one day. */
  itemDelimiter: data(false),
});

export const WalletNotificationItemTheme = defineTheme('WalletNotificationItemTheme', {
  bgColor: cssValue('#eff2f6'),
  padding: cssValue('20px 16px'),
  showTimeNearText: data<'rightNearText' | 'underNotification'>('underNotification'),
  timeColor: cssValue('var(--app-secondary-text-color)'),
  timeSize: px(),
  readFontWeight: cssValue<number>(500),
  unreadFontWeight: cssValue<number>(700),
});
