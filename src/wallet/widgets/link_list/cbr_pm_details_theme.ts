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
  actionIconColor: cssValue('var(--app-primary-color)'),
  /** For the icons on the page of payments to the budget. */
  actionHintIconColor: cssValue('var(--app-primary-color)'),
  linkRowPadding: cssValue('0 0 15px 10px'),
  linkRowTextStyle: data<CSSProperties>(),
  titleTextStyle: data<CSSProperties>({ fontWeight: 700 }),
  /** The second line of an auto-payment. */
  hintTextStyle: data<CSSProperties>(),
  /** The kinds of the customer's consents. */
  clientAuthTextStyle: data<CSSProperties>(),
  clientAuthIconColor: cssValue('var(--app-primary-color)'),
  /** The line below the actions. */
  dividerColor: cssValue('#e6e7ea'),
  /** Between the title of the information block and its rows, and between the actions of an auto-payment. */
  infoSpacing: px(0),
  customScrollPadding: cssValue('0'),
  /** Behind the wallet's card. */
  detailBgColor: cssValue('transparent'),
  /** The block with the tabs. */
  substrateMargin: cssValue('0 10px'),
  substratePadding: cssValue('22px 10px 0'),
  detailBlockShadow: cssValue<string>(),
  /** Whether the block is closed by an edge of its own. */
  substrateShowBottom: data(true),
  /** The choice of a new auto-payment stands on a card. */
  autoPayUseSubstrate: data(true),
  /** What can be done about an auto-payment scrolls with its rows; else it stays below them. */
  autoPayWithScroll: data(true),
  /** "nearTitle" says in words under the title that an operation is done, in place of the mark beside the amount. */
  historyStatusPosition: data<'nearAmount' | 'nearTitle'>('nearAmount'),
  /** Days in words, or as "05.03.2026". */
  operationHeaderFormat: data<'standard' | 'dateToText'>('standard'),
  operationHeaderStyle: data<CSSProperties>(),
  historyOperationTypeStyle: data<CSSProperties>(),
  historyPurposeStyle: data<CSSProperties>(),
  /** The page of an operations' archive. "detailed" also tells how much money came in and went out. */
  archiveInfoFormat: data<'standard' | 'detailed'>('standard'),
  archivePadding: cssValue('0'),
  archiveUseSubstrate: data(true),
  archiveDateSize: px(18),
  archiveDateWeight: cssValue<number>(700),
  notificationIconSize: data(22),
  notificationIconColor: cssValue('var(--app-primary-color)'),
});
export type CbrPmDetailsTheme = SettingsOf<typeof CbrPmDetailsTheme>;
