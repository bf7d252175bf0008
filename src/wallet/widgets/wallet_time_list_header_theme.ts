// Theme of the headers above the days of a list.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const WalletTimeListHeaderTheme = defineTheme('WalletTimeListHeaderTheme', {
  fontWeight: cssValue<number>(500),
  fontSize: px(14),
  color: cssValue('var(--app-icon-grey-color)'),
  padding: cssValue('10px 5px'),
  /** Shows "Сегодня" instead of today's date. */
  showToday: data(false),
  upperCase: data(false),
});
export type WalletTimeListHeaderTheme = SettingsOf<typeof WalletTimeListHeaderTheme>;
