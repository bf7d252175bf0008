// The look of a simple form and of the paragraphs in it.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const FormScaffoldTheme = defineTheme('FormScaffoldTheme', {
  padding: cssValue('0 10px'),
  elementPadding: cssValue(),
  /** The form's background, border, corners and shadow. */
  decoration: data<CSSProperties>(),
  /** Between two elements. */
  spacing: px(30),
  /** Where elements stand that are narrower than the form: "center". */
  crossAxisAlignment: cssValue('stretch'),
  /** As wide as there is room when unset. */
  width: px(),
});

export const ParagraphTheme = defineTheme('ParagraphTheme', {
  padding: cssValue('0'),
  fontWeight: cssValue('700'),
});
