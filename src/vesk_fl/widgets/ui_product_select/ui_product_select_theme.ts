// How the bank's product selector looks.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

type TextStyle = Readonly<Record<string, string | number>>;

/** Settings for "readOnly", "focused" and "error" change the field while it is so. */
export const VeskFlUiProductSelectTheme = defineTheme('VeskFlUiProductSelectTheme', {
  /** The least height: large texts make the field higher. */
  height: px(60),
  /** The line below the field. */
  borderColor: cssValue('var(--app-line-color)'),
  iconSize: data(10),
  iconColor: cssValue('var(--app-secondary-text-color)'),
  /** The key of the text that stands over the list, and for a product without a name. */
  placeholder: data('selector.choose'),
  placeholderStyle: data<TextStyle>(),
  titleStyle: data<TextStyle>({ fontSize: '16px', fontWeight: 700 }),
  /** The names in the list, and that of the chosen product there. */
  itemStyle: data<TextStyle>({ fontSize: '12px', fontWeight: 400 }),
  activeStyle: data<TextStyle>(),
  /** Behind the chosen product in the list. */
  selectedColor: cssValue(),
});
export type VeskFlUiProductSelectTheme = SettingsOf<typeof VeskFlUiProductSelectTheme>;
