// The look of the wallet's page and of the lists in its tabs.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CbrPmDetailsTheme = defineTheme('CbrPmDetailsTheme', {
  /** The box around the icon of a row. */
  actionIconDecoration: data<CSSProperties>({
    background: 'var(--app-card-color)',
    borderRadius: '8px',
    boxShadow: '0 2px 4px rgb(0 0 0 / 5%)',
  }),
  actionIconSize: data(24),
  actionIconHeight: px(34),
  actionIconWidth: px(34),
  linkRowPadding: cssValue('0 0 15px 10px'),
  linkRowTextStyle: data<CSSProperties>(),
  titleTextStyle: data<CSSProperties>({ fontWeight: 700 }),
  /** The line below the actions. */
  dividerColor: cssValue('#e6e7ea'),
  /** Between the title of the information block and its rows. */
  infoSpacing: px(0),
  /** The block with the tabs. */
  substrateMargin: cssValue('0 10px'),
  substratePadding: cssValue('22px 10px 0'),
  detailBlockShadow: cssValue('0 0 13px 3px rgb(0 0 0 / 5%)'),
  /** Whether the block is closed by an edge of its own. */
  substrateShowBottom: data(true),
  /** The page of an operations' archive. */
  archivePadding: cssValue('0'),
  archiveUseSubstrate: data(true),
  archiveDateSize: px(18),
  archiveDateWeight: cssValue<number>(700),
  notificationIconSize: data(22),
  notificationIconColor: cssValue('var(--app-primary-color)'),
});
export type CbrPmDetailsTheme = SettingsOf<typeof CbrPmDetailsTheme>;
