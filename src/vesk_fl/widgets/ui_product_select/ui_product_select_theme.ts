// How the bank's product selector looks.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

type TextStyle = Readonly<Record<string, string | number>>;

/** Settings for "readOnly", "focused" and "error" change the field while it is so. */
export const VeskFlUiProductSelectTheme = defineTheme('VeskFlUiProductSelectTheme', {
  /** The least one: large texts make the field higher. */
  height: px(66),
  /** The line below the field. */
  borderColor: cssValue('var(--app-border-color)'),
  iconSize: data(24),
  iconColor: cssValue('var(--app-secondary-text-color)'),
  /** The key of the text that stands over the list, and for a product without a name. */
  placeholder: data('selector.choose'),
  placeholderStyle: data<TextStyle>({ color: 'var(--app-secondary-text-color)' }),
  titleStyle: data<TextStyle>({ fontSize: '20px', fontWeight: 700 }),
  /** The names in the list, and that of the chosen product there. */
  itemStyle: data<TextStyle>({ fontWeight: 400 }),
  activeStyle: data<TextStyle>({ fontWeight: 500 }),
  /** Behind the chosen product in the list. */
  selectedColor: cssValue('var(--app-surface-color)'),
});
export type VeskFlUiProductSelectTheme = SettingsOf<typeof VeskFlUiProductSelectTheme>;
