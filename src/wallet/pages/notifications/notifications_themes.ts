// The looks of the notifications page and of one notification.
import type { ComponentChildren, CSSProperties } from 'preact';
import { serviceKey } from '~/ravel_app/injector/provider';
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

/** Writes the days of the notifications where the theme wants numbers. An application can provide its own. */
export const NotificationDateFormat = serviceKey<(date: Date) => string>('notificationDateFormat');

export const NotificationsTheme = defineTheme('NotificationsTheme', {
  /** The page begins with the rounded edge of a card. */
  useSubstrate: data(true),
  /** A line between two notifications of one day. */
  itemDelimiter: data(false),
  itemPadding: cssValue(),
  /** Of the search and the headers of days. */
  datePadding: cssValue(),
  /** The button that marks all of them as read. */
  showReadAllButton: data(true),
  dateFormat: data<'textDate' | 'numberDate'>('textDate'),
});

export const WalletNotificationItemTheme = defineTheme('WalletNotificationItemTheme', {
  bgColor: cssValue('#eff2f6'),
  padding: cssValue('20px 16px'),
  /** Around what an open notification shows. */
  contentPadding: cssValue('0'),
  /** On the left the time has its seconds. */
  showTimeNearText: data<'leftNearText' | 'rightNearText' | 'underNotification'>('underNotification'),
  timeColor: cssValue(),
  /** Of a time beside the text. */
  timeSize: px(),
  readFontWeight: cssValue<number>(500),
  unreadFontWeight: cssValue<number>(700),
  /** Stands before the text of each button that leads to a document. */
  prefix: data<ComponentChildren>(),
  prefixPadding: px(8),
  /** Of the links in messages. */
  linkStyle: data<CSSProperties>(),
});
