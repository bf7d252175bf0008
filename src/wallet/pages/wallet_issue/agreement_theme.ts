// The theme of the pages that open a wallet.
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const CbrPmAgreementTheme = defineTheme('CbrPmAgreementTheme', {
  /**
   * If true, a step's content is on a card, and its button scrolls with the content. If false, the button stays below
   * the scrollable part. Has no effect on the contract of a new account, nor in the steps in which the wallet gets its
   * keys, because `stretchContent` sets their layout.
   */
  useSubstrate: data(true),
  /**
   * Layout of the steps in which the wallet gets its keys. If true, the button stays below the scrollable part. If
   * false, the button scrolls with the content.
   */
  stretchContent: data(false),
  /** Font size of plain texts. */
  textFontSize: px(),
  /** Font size of the result's headline. Its font is `htmlTitleFontFamily`. */
  titleFontSize: px(),
  // Styles of texts with markup. "Title" in a name stands for the headlines in these texts.
  linkColor: cssValue(),
  linkDecoration: cssValue(),
  htmlTitleFontSize: px(),
  htmlTitleFontFamily: cssValue(),
  htmlBoldFontWeight: cssValue<number>(700),
  htmlListFontSize: px(),
  htmlListPadding: cssValue('0 0 0 12px'),
  /** Theme of the title of the collapsible block below the result. */
  collapseTitleTheme: data<CollapseExpansionTheme>(),
  /** Padding of the title and the content of the collapsible block. */
  collapseTitlePadding: data<string>(),
});
