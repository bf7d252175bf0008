// The look of a simple form and of the paragraphs in it.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const FormScaffoldTheme = defineTheme('FormScaffoldTheme', {
  padding: cssValue('0 10px'),
  elementPadding: cssValue(),
  background: cssValue(),
  /** Between two elements. */
  spacing: px(30),
  /** As wide as there is room when unset. */
  width: px(),
});

export const ParagraphTheme = defineTheme('ParagraphTheme', {
  padding: cssValue('0'),
  fontWeight: cssValue('700'),
});
