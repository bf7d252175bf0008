// How options look.
import { defineTheme, px } from '~/ravel_app/themes/define_theme';

export const UiRadioButtonTheme = defineTheme('UiRadioButtonTheme', {
  /** Of the circle, and of the dot in a chosen one. */
  size: px(24),
  dotSize: px(8),
});
