// Theme of the result of an operation.
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { cssValue, data, defineTheme } from '~/ravel_app/themes/define_theme';

export const PetitionViewTheme = defineTheme('PetitionViewTheme', {
  /** Space around the card with the details. */
  detailsMargin: cssValue('0 10px'),
  detailsPadding: cssValue('0 10px'),
  collapseTitleTheme: data<CollapseExpansionTheme>(),
  collapseTitlePadding: data<string>(),
  /** Horizontal alignment of the details. */
  detailsCrossAxisAlignment: cssValue('start'),
  successTextFontFamily: cssValue(),
  nextButtonWidth: data('80%'),
  /** Colors of the second button, "done", on the page that appears after the customer has ordered a statement. */
  doneButtonColor: data<string>(),
  doneButtonBorderColor: data<string>(),
  /** Whether the button to the next page scrolls with the content. Otherwise it stays in place below the content. */
  useSubstrate: data(true),
});
