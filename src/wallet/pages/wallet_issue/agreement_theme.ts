// How the pages look that open a wallet.
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const CbrPmAgreementTheme = defineTheme('CbrPmAgreementTheme', {
  /** A step and its button stand together on a card; else the button stays below what scrolls. */
  useSubstrate: data(true),
  /** While the wallet gets its keys, the button stays below what scrolls; else it scrolls along. */
  stretchContent: data(false),
  /** Of plain texts. */
  textFontSize: px(),
  /** Of the words that say how it has ended; their font is that of headlines. */
  titleFontSize: px(),
  // Of texts with markup; "title" is their headlines.
  linkColor: cssValue(),
  linkDecoration: cssValue(),
  htmlTitleFontSize: px(),
  htmlTitleFontFamily: cssValue(),
  htmlBoldFontWeight: cssValue<number>(700),
  htmlListFontSize: px(),
  htmlListPadding: cssValue('0 0 0 12px'),
  /** Of what the customer can unfold at the end. */
  collapseTitleTheme: data<CollapseExpansionTheme>(),
  /** Of its title and of what is unfolded. */
  collapseTitlePadding: data<string>(),
});
