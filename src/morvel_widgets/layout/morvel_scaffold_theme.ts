// Theme of the frame around pages.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const MorvelScaffoldTheme = defineTheme('MorvelScaffoldTheme', {
  outerColor: cssValue('transparent'),
  innerColor: cssValue('transparent'),
  iconColor: cssValue('inherit'),
  titleColor: cssValue('inherit'),
  titleSize: px(20),
  titleWeight: cssValue<number>(500),
  /** The maximum number of lines of the title. Longer titles end in an ellipsis. */
  titleLines: cssValue<number>(4),
});
export type MorvelScaffoldTheme = SettingsOf<typeof MorvelScaffoldTheme>;
