// Themes of the notifications page and of a single notification.
import type { ComponentChildren, CSSProperties } from 'preact';
import { serviceKey } from '~/ravel_app/injector/provider';
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

/**
 * Formats the date above each day's notifications if the theme's `dateFormat` is "numberDate". An application can
 * provide its own function.
 */
export const NotificationDateFormat = serviceKey<(date: Date) => string>('notificationDateFormat');

export const NotificationsTheme = defineTheme('NotificationsTheme', {
  /** Whether the list is on a card with rounded top corners. */
  useSubstrate: data(true),
  /** Whether a line separates notifications of the same day. */
  itemDelimiter: data(false),
  itemPadding: cssValue(),
  /** Padding of the search field and of the date above each day's notifications. */
  datePadding: cssValue(),
  /** Whether there is a button that marks all notifications as read. */
  showReadAllButton: data(true),
  dateFormat: data<'textDate' | 'numberDate'>('textDate'),
});

export const WalletNotificationItemTheme = defineTheme('WalletNotificationItemTheme', {
  bgColor: cssValue('#eff2f6'),
  padding: cssValue('20px 16px'),
  /** Padding around the content of an open notification. */
  contentPadding: cssValue('0'),
  /** Position of the time. With "leftNearText", the time includes seconds. */
  showTimeNearText: data<'leftNearText' | 'rightNearText' | 'underNotification'>('underNotification'),
  timeColor: cssValue(),
  /** Font size of the time, unless its position is "underNotification". */
  timeSize: px(),
  readFontWeight: cssValue<number>(500),
  unreadFontWeight: cssValue<number>(700),
  /** Shown before the text of each button that leads to a document. */
  prefix: data<ComponentChildren>(),
  prefixPadding: px(8),
  /** Style of the links in messages. */
  linkStyle: data<CSSProperties>(),
});
