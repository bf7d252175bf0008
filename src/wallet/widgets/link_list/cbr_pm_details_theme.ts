// Theme of the wallet's page, its tabs, and some of the pages to which they lead.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CbrPmDetailsTheme = defineTheme('CbrPmDetailsTheme', {
  /** Style of the box around a row's icon. */
  actionIconDecoration: data<CSSProperties>({
    background: 'var(--app-card-color)',
    borderRadius: '8px',
    boxShadow: '0 2px 4px rgb(0 0 0 / 5%)',
  }),
  actionIconSize: data(24),
  actionIconHeight: px(34),
  actionIconWidth: px(34),
  actionIconColor: cssValue('var(--app-primary-color)'),
  /** The color of the icons on the page where the customer chooses how to pay the state. */
  actionHintIconColor: cssValue('var(--app-primary-color)'),
  linkRowPadding: cssValue('0 0 15px 10px'),
  linkRowTextStyle: data<CSSProperties>(),
  titleTextStyle: data<CSSProperties>({ fontWeight: 700 }),
  /** Style of the date of the next payment in the list of auto-payments. */
  hintTextStyle: data<CSSProperties>(),
  /** Style of the headings above the customer's consents. */
  clientAuthTextStyle: data<CSSProperties>(),
  clientAuthIconColor: cssValue('var(--app-primary-color)'),
  /** The color of the line that separates the links at the top of a tab from the rest of the tab. */
  dividerColor: cssValue('#e6e7ea'),
  /** Space below the title "Информация" on the wallet's page, and between the links on the page of an auto-payment. */
  infoSpacing: px(0),
  customScrollPadding: cssValue('0'),
  /** The background behind the wallet's card. */
  detailBgColor: cssValue('transparent'),
  /** Space around and inside the block with the tabs. */
  substrateMargin: cssValue('0 10px'),
  substratePadding: cssValue('22px 10px 0'),
  detailBlockShadow: cssValue<string>(),
  /** Whether the block with the tabs has a lower edge. Otherwise it reaches down to the end of the page. */
  substrateShowBottom: data(true),
  /** Whether the list of the kinds of auto-payment is on a card. */
  autoPayUseSubstrate: data(true),
  /**
   * Whether the links on the page of an auto-payment scroll with the rows above them. Otherwise the links stay in
   * place.
   */
  autoPayWithScroll: data(true),
  /**
   * Where the history shows that an operation is done: "nearAmount" shows an icon beside the amount, "nearTitle" a text
   * below the title.
   */
  historyStatusPosition: data<'nearAmount' | 'nearTitle'>('nearAmount'),
  /** How the history shows a day: "standard" in words, "dateToText" as "05.03.2026". */
  operationHeaderFormat: data<'standard' | 'dateToText'>('standard'),
  operationHeaderStyle: data<CSSProperties>(),
  historyOperationTypeStyle: data<CSSProperties>(),
  historyPurposeStyle: data<CSSProperties>(),
  /**
   * What the page of an operations archive shows: "standard" shows only the balance before and after the period,
   * "detailed" also how much money came in and went out.
   */
  archiveInfoFormat: data<'standard' | 'detailed'>('standard'),
  archivePadding: cssValue('0'),
  archiveUseSubstrate: data(true),
  archiveDateSize: px(18),
  archiveDateWeight: cssValue<number>(700),
  notificationIconSize: data(22),
  notificationIconColor: cssValue('var(--app-primary-color)'),
});
export type CbrPmDetailsTheme = SettingsOf<typeof CbrPmDetailsTheme>;
