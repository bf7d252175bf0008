// The look of the code input.
import { cssValue, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiPinInputTheme = defineTheme('UiPinInputTheme', {
  cursorColor: cssValue(),
});
export type UiPinInputTheme = SettingsOf<typeof UiPinInputTheme>;
