// Theme of error texts.
import { cssValue, data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiErrorsTheme = defineTheme('UiErrorsTheme', {
  color: cssValue(),
  textAlign: cssValue<'left' | 'center'>(),
  /** Horizontal position of texts that are narrower than the block. */
  alignment: cssValue<'start' | 'center' | 'end'>(),
  /** Whether the block takes no space while there are no errors. */
  hideEmpty: data<boolean>(),
  /** If true, the block shows all error texts, each on its own line. Otherwise it shows only the first one. */
  showAll: data<boolean>(),
});
export type UiErrorsTheme = SettingsOf<typeof UiErrorsTheme>;
