// How groups of buttons are laid out.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiButtonsTheme = defineTheme('UiButtonsTheme', {
  /** One under the other, or side by side in equal parts. */
  direction: data<'vertical' | 'horizontal'>('horizontal'),
  spacing: px(8),
  /** Buttons side by side stay in one row, which scrolls: as soon as one theme says so. */
  scrollable: { ...data(false), merge: (own, other) => own || other },
  /** Around that row. */
  padding: cssValue('0'),
});
export type UiButtonsTheme = SettingsOf<typeof UiButtonsTheme>;
