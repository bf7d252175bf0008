// The look of error texts.
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiErrorsTheme = defineTheme('UiErrorsTheme', {
  color: cssValue(),
  textAlign: cssValue<'left' | 'center'>(),
  /** Where the texts stand in the block, when they are narrower than it. */
  alignment: cssValue<'start' | 'center' | 'end'>(),
  /** Without errors the block takes no room. */
  hideEmpty: data<boolean>(),
  /** All texts, one a line, instead of the first. */
  showAll: data<boolean>(),
});
export type UiErrorsTheme = SettingsOf<typeof UiErrorsTheme>;
