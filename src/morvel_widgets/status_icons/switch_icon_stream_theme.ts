// The look of the icons in text inputs that switch something on and off.
import { cssValue, defineTheme } from '~/ravel_app/themes/define_theme';

export const SwitchIconStreamTheme = defineTheme('SwitchIconStreamTheme', {
  color: cssValue('var(--app-secondary-text-color)'),
  /** While the input has the focus. */
  focusColor: cssValue('var(--app-text-color)'),
});
