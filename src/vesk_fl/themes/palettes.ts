// The bank's colours and sizes in the light and the dark mode.
import type { ConstantsTheme } from '~/morvel_core/constants_theme';

export const lightConstants: ConstantsTheme = {
  cardRadius: 10,
  gap: 16,
  primaryColor: '#ea417f',
  onPrimaryColor: '#ffffff',
  textColor: '#292c35',
  secondaryTextColor: '#666c75',
  cardColor: '#ffffff',
  surfaceColor: '#f2f4f7',
  borderColor: 'rgb(189 189 189 / 50%)',
  tooltipColor: '#e9ecee',
  errorColor: '#dc1a21',
  errorLightColor: '#ed4141',
  successColor: '#219653',
  selectedColor: '#4bba69',
  iconGreyColor: '#a7b1ba',
};

/** Only what differs from the light mode. */
export const darkConstants: ConstantsTheme = {
  ...lightConstants,
  textColor: '#ffffff',
  secondaryTextColor: '#949ba4',
  cardColor: '#2b2d31',
  surfaceColor: '#1e1f22',
  tooltipColor: '#1e1f22',
  errorColor: '#ff6b70',
};
