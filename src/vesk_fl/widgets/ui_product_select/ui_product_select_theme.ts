// The theme of the bank's product selector.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

type TextStyle = Readonly<Record<string, string | number>>;

/** Themes with the key "readOnly", "focused" or "error" apply while the field is in that state. */
export const VeskFlUiProductSelectTheme = defineTheme('VeskFlUiProductSelectTheme', {
  /** Minimum height. Large text makes the field higher. */
  height: px(60),
  /** Colour of the line below the field. */
  borderColor: cssValue('var(--app-line-color)'),
  iconSize: data(10),
  iconColor: cssValue('var(--app-secondary-text-color)'),
  /**
   * Key of the text that is the title of the list. The field also shows this text while no product is selected, or if
   * the product has no name, unless the page has set another placeholder.
   */
  placeholder: data('selector.choose'),
  placeholderStyle: data<TextStyle>(),
  titleStyle: data<TextStyle>({ fontSize: '16px', fontWeight: 700 }),
  /** Style of product names. In the list, the selected product has `activeStyle` instead. */
  itemStyle: data<TextStyle>({ fontSize: '12px', fontWeight: 400 }),
  activeStyle: data<TextStyle>(),
  /** Background colour of the selected product in the list. */
  selectedColor: cssValue(),
});
export type VeskFlUiProductSelectTheme = SettingsOf<typeof VeskFlUiProductSelectTheme>;
