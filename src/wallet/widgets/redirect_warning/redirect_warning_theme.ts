// Theme of the warning sheets.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const RedirectWarningTheme = defineTheme('RedirectWarningTheme', {
  titleFontSize: px(16),
  titleFontWeight: cssValue<number>(600),
  fontSize: px(),
  fontWeight: cssValue<number>(),
});
