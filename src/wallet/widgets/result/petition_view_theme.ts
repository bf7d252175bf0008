// How the view of a finished operation looks.
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { cssValue, data, defineTheme } from '~/ravel_app/themes/define_theme';

export const PetitionViewTheme = defineTheme('PetitionViewTheme', {
  /** Around the card with the details. */
  detailsMargin: cssValue('0 10px'),
  detailsPadding: cssValue('0 10px'),
  collapseTitleTheme: data<CollapseExpansionTheme>(),
  collapseTitlePadding: data<string>(),
  /** For the details that a page brings itself. */
  detailsCrossAxisAlignment: cssValue('start'),
  successTextFontFamily: cssValue(),
  nextButtonWidth: data('80%'),
  /** The button that leads back from an ordered document. */
  doneButtonColor: data<string>(),
  doneButtonBorderColor: data<string>(),
  /** False keeps the button below what scrolls; else it scrolls too. */
  useSubstrate: data(true),
});
