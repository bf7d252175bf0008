// How groups of buttons are laid out.
import { data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiButtonsTheme = defineTheme('UiButtonsTheme', {
  /** One under the other, or side by side in equal parts. */
  direction: data<'vertical' | 'horizontal'>('horizontal'),
  spacing: px(8),
});
export type UiButtonsTheme = SettingsOf<typeof UiButtonsTheme>;
