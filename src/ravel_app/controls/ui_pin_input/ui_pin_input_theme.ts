// The look of the code input.
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiPinInputTheme = defineTheme('UiPinInputTheme', {
  /** How a cell is drawn: by a line below it. */
  shape: data<'underline'>('underline'),
  fontWeight: cssValue(500),
  cursorColor: cssValue(),
  /** Of the lines below the cells, without and with the focus. */
  color: cssValue('var(--app-secondary-text-color, #757575)'),
  focusedColor: cssValue('var(--app-secondary-text-color, #757575)'),
  /** How the cells share the row: they fill it, or stand together. */
  arrangement: data<'space-between' | 'start' | 'center' | 'end'>('space-between'),
});
export type UiPinInputTheme = SettingsOf<typeof UiPinInputTheme>;
