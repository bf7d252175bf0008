// Theme of the application's plain dialogs.
import { cssValue, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const DialogLayoutTheme = defineTheme('DialogLayoutTheme', {
  /** Space between the dialog's edge and its content. */
  margin: cssValue('10px'),
  borderRadius: px(8),
  titleAlignment: cssValue<'start' | 'center' | 'end'>('start'),
  titleWeight: cssValue<number>(700),
});
export type DialogLayoutTheme = SettingsOf<typeof DialogLayoutTheme>;
