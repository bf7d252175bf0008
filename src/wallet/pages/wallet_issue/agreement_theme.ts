// The theme of the pages that open a wallet.
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const CbrPmAgreementTheme = defineTheme('CbrPmAgreementTheme', {
  /**
   * Whether a step and its button are shown together on a card. Otherwise the button stays below the scrollable part.
   */
  useSubstrate: data(true),
  /**
   * Whether the button stays below the scrollable part in the steps in which the wallet gets its keys. Otherwise it
   * scrolls with the content.
   */
  stretchContent: data(false),
  /** Font size of plain texts. */
  textFontSize: px(),
  /** Font size of the result's headline. Its font is `htmlTitleFontFamily`. */
  titleFontSize: px(),
  // Style of texts with markup. "Title" stands for their headlines.
  linkColor: cssValue(),
  linkDecoration: cssValue(),
  htmlTitleFontSize: px(),
  htmlTitleFontFamily: cssValue(),
  htmlBoldFontWeight: cssValue<number>(700),
  htmlListFontSize: px(),
  htmlListPadding: cssValue('0 0 0 12px'),
  /** Theme of the title of the collapsible block below the result. */
  collapseTitleTheme: data<CollapseExpansionTheme>(),
  /** Padding of the title and the content of that block. */
  collapseTitlePadding: data<string>(),
});
