// Theme of checkboxes.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiCheckboxTheme = defineTheme('UiCheckboxTheme', {
  /** Colour of the checked box. */
  backgroundColor: cssValue('var(--app-primary-color)'),
  /** Border colour of the unchecked box. */
  borderColor: cssValue('var(--app-secondary-text-color, GrayText)'),
  borderRadius: px(0),
  /** Width and height of the space in which the box is centred. The box itself is always 20 pixels large. */
  width: px(),
  height: px(),
  /** Colour of the label. */
  textColor: cssValue('var(--app-text-color)'),
  textSize: px(),
  /** Padding around the box and its label. */
  padding: cssValue('0'),
});
export type UiCheckboxTheme = SettingsOf<typeof UiCheckboxTheme>;
