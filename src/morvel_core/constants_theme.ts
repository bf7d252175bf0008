// The palette and sizes that all controls and pages share, one set a mode.
import { cssValue, data, defineTheme, px, type SettingsOf, type ThemeEntry } from '~/ravel_app/themes/define_theme';

const constants = defineTheme('ConstantsTheme', {
  logoImage: data<string>(),
  /** The sign of the Faster Payments System. */
  sbpIcon: data('assets/images/ic_sbp_mid.png'),
  textSize: px(),
  smallTextSize: px(),
  smallGap: px(),
  cardRadius: px(10),
  gap: px(),
  titleMinHeight: px(),
  largeGap: px(),
  contentWidth: px(),
  /** Texts that explain. */
  infoTextColor: cssValue(),
  /** The accent: buttons, links, icons, progress. */
  primaryColor: cssValue('#023062'),
  surfaceColor: cssValue(),
  /** Cards, rows, blocks and sheets. */
  cardColor: cssValue('#ffffff'),
  pageBackgroundColor: cssValue(),
  errorColor: cssValue('#ed1d24'),
  errorLightColor: cssValue('rgb(237 29 36 / 60%)'),
  onPrimaryColor: cssValue('#ffffff'),
  borderColor: cssValue('transparent'),
  /** The line below a selector of products. */
  lineColor: cssValue(),
  /** Dates, hints, captions, inert arrows. */
  secondaryTextColor: cssValue(),
  /** Boxes that stand out a little, such as the tabs that are not selected. */
  tooltipColor: cssValue(),
  textColor: cssValue('#001a34'),
  hintTextColor: cssValue(),
  lightBackgroundColor: cssValue(),
  successColor: cssValue(),
  darkGreyColor: cssValue(),
  greyColor: cssValue(),
  veilColor: cssValue(),
  greyVeilColor: cssValue(),
  silverColor: cssValue(),
  paleBlueColor: cssValue(),
  palestBlueColor: cssValue(),
  selectedColor: cssValue(),
  selectedHoverColor: cssValue(),
  steelColor: cssValue(),
  iconGreyColor: cssValue(),
  warningIconColor: cssValue('#e63946'),
});
export type ConstantsTheme = SettingsOf<typeof constants>;

/**
 * Style sheets read them by inheritance: `primaryColor` is `var(--app-primary-color)` in whatever stands in the list of
 * themes that sets it. The prefix keeps them apart from the controls' own properties. Settings with a key are for code
 * alone.
 */
export const ConstantsTheme = {
  ...constants,

  with: (settings: ConstantsTheme): ThemeEntry => ({ ...constants.with(settings), inherited: ConstantsTheme }),

  style(theme: Parameters<typeof constants.style>[0]): Record<string, string> {
    const style = Object.entries(constants.style(theme));
    return Object.fromEntries(style.map(([name, value]) => [name.replace('--', '--app-'), value]));
  },
};
