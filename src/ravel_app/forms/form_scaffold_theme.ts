// The themes of simple forms and of the paragraphs in them.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const FormScaffoldTheme = defineTheme('FormScaffoldTheme', {
  padding: cssValue('0 10px'),
  elementPadding: cssValue(),
  /** Background, border, corners and shadow of the form. */
  decoration: data<CSSProperties>(),
  /** Gap between two elements. */
  spacing: px(30),
  /** Horizontal alignment of elements that are narrower than the form, such as "center". */
  crossAxisAlignment: cssValue('stretch'),
  /** If this isn't set, the form fills the available width. */
  width: px(),
});

export const ParagraphTheme = defineTheme('ParagraphTheme', {
  padding: cssValue('0'),
  fontWeight: cssValue('700'),
});
