// How check boxes look.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiCheckboxTheme = defineTheme('UiCheckboxTheme', {
  /** Of the ticked box. */
  backgroundColor: cssValue('var(--app-primary-color)'),
  borderRadius: px(0),
  /** The room that the box stands in the middle of; its own 20 pixels when unset. */
  width: px(),
  height: px(),
});
export type UiCheckboxTheme = SettingsOf<typeof UiCheckboxTheme>;
