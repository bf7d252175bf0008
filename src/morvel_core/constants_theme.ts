// Colours and sizes that all controls and pages share. There is one set for the light mode and one for the dark mode.
import { cssValue, data, defineTheme, px, type SettingsOf, type ThemeEntry } from '~/ravel_app/themes/define_theme';

const constants = defineTheme('ConstantsTheme', {
  logoImage: data<string>(),
  /** The logo of the Faster Payments System. */
  sbpIcon: data('assets/images/ic_sbp_mid.png'),
  textSize: px(),
  smallTextSize: px(),
  smallGap: px(),
  cardRadius: px(10),
  gap: px(),
  titleMinHeight: px(),
  largeGap: px(),
  contentWidth: px(),
  /** Explanatory texts. */
  infoTextColor: cssValue(),
  /** The accent colour: buttons, links, icons, progress. */
  primaryColor: cssValue('#023062'),
  surfaceColor: cssValue(),
  /** Background of cards, rows, blocks and sheets. */
  cardColor: cssValue('#ffffff'),
  pageBackgroundColor: cssValue(),
  errorColor: cssValue('#ed1d24'),
  errorLightColor: cssValue('rgb(237 29 36 / 60%)'),
  onPrimaryColor: cssValue('#ffffff'),
  borderColor: cssValue('transparent'),
  /** The line below a product selector. */
  lineColor: cssValue(),
  /** Secondary texts and icons, such as dates, hints and captions. */
  secondaryTextColor: cssValue(),
  /** Boxes that stand out a little, such as unselected tabs. */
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
 * Style sheets read these settings as inherited custom properties: `primaryColor` is `var(--app-primary-color)` for all
 * elements inside the `CascadeTheme` that sets it. The prefix `--app-` avoids clashes with the controls' own
 * properties. Settings with a `key` are visible only to code, not to style sheets.
 */
export const ConstantsTheme = {
  ...constants,

  with: (settings: ConstantsTheme): ThemeEntry => ({ ...constants.with(settings), inherited: ConstantsTheme }),

  style(theme: Parameters<typeof constants.style>[0]): Record<string, string> {
    const style = Object.entries(constants.style(theme));
    return Object.fromEntries(style.map(([name, value]) => [name.replace('--', '--app-'), value]));
  },
};
