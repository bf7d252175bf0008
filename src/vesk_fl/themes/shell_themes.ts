// The bank's themes for controls, layouts and pages. Most colours come from the palette of the current mode, light or
// dark.
import { MorvelScaffoldTheme } from '~/morvel_widgets/layout/morvel_scaffold_theme';
import { type ThemeEntry, themeEntry } from '~/ravel_app/themes/define_theme';
import type { ToastTheme } from '~/ravel_app/toast/toast_theme';
import { buttonThemes } from './button_themes';
import { calendarThemes } from './calendar_themes';
import { documentThemes } from './document_themes';
import { inputThemes } from './input_themes';
import { selectThemes } from './select_themes';
import { walletThemes } from './wallet_themes';

export const shellThemes: readonly ThemeEntry[] = [
  MorvelScaffoldTheme.with({
    key: 'simple',
    outerColor: 'var(--app-card-color)',
    innerColor: 'var(--app-card-color)',
    iconColor: 'var(--app-text-color)',
    titleColor: 'var(--app-text-color)',
    titleSize: 20,
    titleWeight: 500,
  }),
  themeEntry<typeof ToastTheme>('ToastTheme', {
    fontSize: 14,
    fontWeight: 500,
    textColor: 'var(--app-on-primary-color)',
    backgroundColor: 'rgb(50 50 50 / 95%)',
    padding: 'var(--app-gap)',
    textAlign: 'center',
    timeLive: 2,
    radius: 8,
    gravity: 'bottom',
  }),
  ...inputThemes,
  ...selectThemes,
  ...buttonThemes,
  ...calendarThemes,
  ...documentThemes,
  ...walletThemes,
];
