// Theme of amounts of money.
import { data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

/**
 * Unset fields are inherited: rubles look like the surrounding text, kopecks like rubles, and the currency like
 * kopecks.
 */
export const UiAmountTheme = defineTheme('UiAmountTheme', {
  color: data<string>(),
  fontWeight: data<number>(),
  /** In pixels. */
  fontSize: data<number>(),
  decimalColor: data<string>(),
  decimalFontWeight: data<number>(),
  /** Font size of the kopecks relative to that of the rubles, such as 0.75. */
  decimalScale: data<number>(),
  /** Character between the rubles and the kopecks. */
  separator: data('.'),
  currencyColor: data<string>(),
  currencyFontWeight: data<number>(),
});
export type UiAmountTheme = SettingsOf<typeof UiAmountTheme>;
