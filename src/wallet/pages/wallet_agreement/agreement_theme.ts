// How the pages look that open a wallet.
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const CbrPmAgreementTheme = defineTheme('CbrPmAgreementTheme', {
  /** A step and its button stand together on a card; else the button stays below what scrolls. */
  useSubstrate: data(true),
  textFontSize: px(),
  collapseTitleTheme: data<CollapseExpansionTheme>(),
});
