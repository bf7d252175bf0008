// How the product selector looks, unless the application has one of its own.
import { cssValue, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiProductSelectTheme = defineTheme('UiProductSelectTheme', {
  lineColor: cssValue('#f3f3f3'),
  focusLineColor: cssValue('#9e9e9e'),
  /** Of the chosen product's number. */
  valueColor: cssValue(),
});
export type UiProductSelectTheme = SettingsOf<typeof UiProductSelectTheme>;
