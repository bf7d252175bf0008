// The look of the icon buttons in text inputs.
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const InputSuffixIconTheme = defineTheme('InputSuffixIconTheme', {
  color: cssValue('var(--app-secondary-text-color)'),
  focusedColor: cssValue('var(--app-primary-color)'),
  size: data(26),
});
export type InputSuffixIconTheme = SettingsOf<typeof InputSuffixIconTheme>;
