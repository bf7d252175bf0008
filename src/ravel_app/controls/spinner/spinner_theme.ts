// Theme of the loading indicator.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const SpinnerTheme = defineTheme('SpinnerTheme', {
  color: cssValue('var(--app-primary-color)'),
  width: px(15),
  height: px(15),
  strokeWidth: data(5),
});
export type SpinnerTheme = SettingsOf<typeof SpinnerTheme>;
