// The bank's colours and sizes in the light and the dark mode.
import type { ConstantsTheme } from '~/morvel_core/constants_theme';

export const lightConstants: ConstantsTheme = {
  textSize: 16,
  cardRadius: 10,
  gap: 16,
  titleMinHeight: 20,
  primaryColor: '#ea417f',
  onPrimaryColor: '#ffffff',
  textColor: '#292c35',
  secondaryTextColor: '#666c75',
  infoTextColor: '#666c75',
  cardColor: '#ffffff',
  surfaceColor: '#f2f4f7',
  lightBackgroundColor: '#f7f8fa',
  borderColor: 'rgb(189 189 189 / 50%)',
  lineColor: '#f2f4f6',
  tooltipColor: '#e9ecee',
  errorColor: '#ed1d24',
  errorLightColor: '#ed4141',
  successColor: '#219653',
  selectedColor: '#4bba69',
  selectedHoverColor: '#55c183',
  iconGreyColor: '#a7b1ba',
};

/** Only what differs from the light mode. */
export const darkConstants: ConstantsTheme = {
  ...lightConstants,
  infoTextColor: '#ffffff',
  textColor: '#ffffff',
  secondaryTextColor: '#949ba4',
  cardColor: '#2b2d31',
  surfaceColor: '#1e1f22',
  errorColor: '#ff6b70',
};
