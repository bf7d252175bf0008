// What the bank can change in the look of the page that closes the wallet.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const WalletCloseTheme = defineTheme('WalletCloseTheme', {
  /** Of the line that names the wallet. */
  walletStyle: data<CSSProperties>({ fontSize: '16px' }),
  /** The box around the icon of the withdrawal; that of the wallet's other lists when unset, as its sizes are. */
  actionIconDecoration: data<CSSProperties>(),
  actionIconHeight: px<number>(),
  actionIconWidth: px<number>(),
  actionTextColor: cssValue<string>(),
  /** Of the line that says how old the balance is. */
  actualBalanceStyle: data<CSSProperties>({ color: 'var(--app-secondary-text-color)', fontSize: '12px' }),
  /** Between the blocks, and between the buttons. */
  contentSpacing: px<number>(),
  buttonSpacing: px<number>(),
});
export type WalletCloseTheme = SettingsOf<typeof WalletCloseTheme>;
