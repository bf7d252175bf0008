// Theme of the input for one-time codes. Each of its cells shows one character.
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiPinInputTheme = defineTheme('UiPinInputTheme', {
  /** How a cell is drawn. The only shape is a line below the character. */
  shape: data<'underline'>('underline'),
  fontWeight: cssValue(500),
  cursorColor: cssValue(),
  /** Colours of the lines below the characters, without and with the focus. */
  color: cssValue('var(--app-secondary-text-color, #757575)'),
  focusedColor: cssValue('var(--app-secondary-text-color, #757575)'),
  /** How the cells are distributed in the row, as a value of `justify-content`. Only "space-between" fills the row. */
  arrangement: data<'space-between' | 'start' | 'center' | 'end'>('space-between'),
});
export type UiPinInputTheme = SettingsOf<typeof UiPinInputTheme>;
