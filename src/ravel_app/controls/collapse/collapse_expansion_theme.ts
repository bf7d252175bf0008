// Theme of the headers of collapsible blocks.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const CollapseExpansionTheme = defineTheme('CollapseExpansionTheme', {
  textColor: cssValue('var(--app-text-color)'),
  textSize: px(),
  fontWeight: cssValue<number>(),
  padding: cssValue('8px'),
  /** How the text and the arrow are distributed in the row, as a value of `justify-content`. */
  titleAlignment: cssValue<'space-between' | 'start' | 'center' | 'end'>('space-between'),
});
export type CollapseExpansionTheme = SettingsOf<typeof CollapseExpansionTheme>;
