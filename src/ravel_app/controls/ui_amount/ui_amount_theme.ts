// How amounts look.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/** What is unset is as in the text around the amount. */
export const UiAmountTheme = defineTheme('UiAmountTheme', {
  color: cssValue(),
  fontWeight: cssValue<number>(),
  fontSize: px(),
  /** Between the rubles and the kopecks. */
  separator: data('.'),
});
export type UiAmountTheme = SettingsOf<typeof UiAmountTheme>;
