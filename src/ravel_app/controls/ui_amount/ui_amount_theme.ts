// How amounts look.
import { data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

/** What is unset is as in the text around the amount; kopecks then look like rubles, and the currency like kopecks. */
export const UiAmountTheme = defineTheme('UiAmountTheme', {
  color: data<string>(),
  fontWeight: data<number>(),
  /** In pixels. */
  fontSize: data<number>(),
  decimalColor: data<string>(),
  decimalFontWeight: data<number>(),
  /** The size of the kopecks, as a part of that of the rubles. */
  decimalScale: data<number>(),
  /** Between the rubles and the kopecks. */
  separator: data('.'),
  currencyColor: data<string>(),
  currencyFontWeight: data<number>(),
});
export type UiAmountTheme = SettingsOf<typeof UiAmountTheme>;
