// Theme of the toggle buttons in text inputs.
import { cssValue, defineTheme } from '~/ravel_app/themes/define_theme';

export const SwitchIconStreamTheme = defineTheme('SwitchIconStreamTheme', {
  color: cssValue('var(--app-secondary-text-color)'),
  /** The icon's color while the text input has the focus. */
  focusColor: cssValue('var(--app-text-color)'),
});
