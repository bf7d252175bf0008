// Theme of groups of buttons.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiButtonsTheme = defineTheme('UiButtonsTheme', {
  /** In a horizontal group, the buttons are equally wide by default. */
  direction: data<'vertical' | 'horizontal'>('horizontal'),
  spacing: px(8),
  /**
   * Whether horizontal buttons stay in one scrolling row instead of wrapping. When themes are merged, the result is
   * true if one of them says true.
   */
  scrollable: { ...data(false), merge: (own, other) => own || other },
  /** Padding of the scrolling row. */
  padding: cssValue('0'),
});
export type UiButtonsTheme = SettingsOf<typeof UiButtonsTheme>;
