// The palette and sizes that all controls and pages share, one set a mode.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const ConstantsTheme = defineTheme('ConstantsTheme', {
  cardRadius: px(10),
  gap: px(),
  /** The accent: buttons, links, icons, progress. */
  primaryColor: cssValue('#023062'),
  onPrimaryColor: cssValue('#ffffff'),
  textColor: cssValue('#001a34'),
  /** Dates, hints, captions, inert arrows. */
  secondaryTextColor: cssValue(),
  /** Cards, rows, blocks and sheets. */
  cardColor: cssValue('#ffffff'),
  surfaceColor: cssValue(),
  borderColor: cssValue('transparent'),
  /** Boxes that stand out a little, such as the tabs that are not selected. */
  tooltipColor: cssValue(),
  errorColor: cssValue('#ed1d24'),
  errorLightColor: cssValue('rgb(237 29 36 / 60%)'),
  successColor: cssValue(),
  selectedColor: cssValue(),
  iconGreyColor: cssValue(),
  warningIconColor: cssValue('#e63946'),
});
export type ConstantsTheme = SettingsOf<typeof ConstantsTheme>;

/**
 * The constants for the application's root element: `primaryColor` is `var(--app-primary-color)` in every style sheet.
 * The prefix keeps them apart from the controls' own properties.
 */
export function constantsStyle(constants: ConstantsTheme): Record<string, string> {
  const style = ConstantsTheme.style(ConstantsTheme.merge(constants, ConstantsTheme.getDefault()));
  return Object.fromEntries(Object.entries(style).map(([name, value]) => [name.replace('--', '--app-'), value]));
}
