// The theme of the page on which the customer closes the wallet.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const WalletCloseTheme = defineTheme('WalletCloseTheme', {
  /** Style of the line with the wallet's name. */
  walletStyle: data<CSSProperties>({ fontSize: '16px' }),
  /**
   * Style and size of the box around the icon for the withdrawal. By default the same as in the wallet's other lists.
   */
  actionIconDecoration: data<CSSProperties>(),
  actionIconHeight: px<number>(),
  actionIconWidth: px<number>(),
  actionTextColor: cssValue<string>(),
  /** Style of the line that shows when the balance was last updated. */
  actualBalanceStyle: data<CSSProperties>({ color: 'var(--app-secondary-text-color)', fontSize: '12px' }),
  /** Space between the blocks of the page. `buttonSpacing` is the space between the buttons. */
  contentSpacing: px<number>(),
  buttonSpacing: px<number>(),
});
export type WalletCloseTheme = SettingsOf<typeof WalletCloseTheme>;
