// The theme of the default product selector, which an application can replace with its own.
import { cssValue, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiProductSelectTheme = defineTheme('UiProductSelectTheme', {
  lineColor: cssValue('#f3f3f3'),
  focusLineColor: cssValue('#9e9e9e'),
  /** Colour of the selected product's number. */
  valueColor: cssValue(),
});
export type UiProductSelectTheme = SettingsOf<typeof UiProductSelectTheme>;
