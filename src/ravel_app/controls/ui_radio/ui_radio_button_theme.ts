// Theme of radio buttons.
import { defineTheme, px } from '~/ravel_app/themes/define_theme';

export const UiRadioButtonTheme = defineTheme('UiRadioButtonTheme', {
  /** Diameters of the circle and of the dot in a selected circle. */
  size: px(24),
  dotSize: px(8),
});
