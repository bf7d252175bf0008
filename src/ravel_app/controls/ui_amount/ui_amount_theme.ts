// How amounts look.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

/** What is unset is as in the text around the amount; kopecks then look like rubles, and the currency like kopecks. */
export const UiAmountTheme = defineTheme('UiAmountTheme', {
  color: cssValue(),
  fontWeight: cssValue<number>(),
  fontSize: px(),
  decimalColor: cssValue(),
  decimalFontWeight: cssValue<number>(),
  /** The size of the kopecks, as a part of that of the rubles. */
  decimalScale: cssValue(1),
  /** Between the rubles and the kopecks. */
  separator: data('.'),
  currencyColor: cssValue(),
  currencyFontWeight: cssValue<number>(),
});
export type UiAmountTheme = SettingsOf<typeof UiAmountTheme>;
