// How check boxes look.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiCheckboxTheme = defineTheme('UiCheckboxTheme', {
  /** Of the ticked box. */
  backgroundColor: cssValue('var(--app-primary-color)'),
  /** Of the empty box. */
  borderColor: cssValue('var(--app-secondary-text-color, GrayText)'),
  borderRadius: px(0),
  /** The room that the box stands in the middle of; its own 20 pixels when unset. */
  width: px(),
  height: px(),
  /** Of the label. */
  textColor: cssValue('var(--app-text-color)'),
  textSize: px(),
  /** Around the box and its label. */
  padding: cssValue('0'),
});
export type UiCheckboxTheme = SettingsOf<typeof UiCheckboxTheme>;
