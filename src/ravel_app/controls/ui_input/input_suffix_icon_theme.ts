// Theme of the icon buttons in text inputs.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const InputSuffixIconTheme = defineTheme('InputSuffixIconTheme', {
  icon: data<string>(),
  color: cssValue('var(--app-secondary-text-color)'),
  focusedColor: cssValue('var(--app-primary-color)'),
  size: data(26),
  /** Minimum width and height of the button. */
  minSize: px(48),
  margin: cssValue('0 4px'),
  padding: cssValue('8px'),
});
export type InputSuffixIconTheme = SettingsOf<typeof InputSuffixIconTheme>;
