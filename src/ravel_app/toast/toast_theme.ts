// The look and position of toasts, and how long they are shown.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export type ToastGravity = 'top' | 'center' | 'bottom';

export const ToastTheme = defineTheme('ToastTheme', {
  padding: cssValue('10px 16px'),
  backgroundColor: cssValue('rgb(0 0 0 / 54%)'),
  radius: px(20),
  textColor: cssValue('white'),
  fontSize: px(16),
  fontWeight: cssValue<number>(),
  textAlign: cssValue<'start' | 'center' | 'end'>(),
  /** Seconds between fading in and fading out. Toasts with a long text are shown longer. */
  timeLive: data(2),
  gravity: data<ToastGravity>('center'),
  animateDurationMs: data(250),
});
export type ToastTheme = SettingsOf<typeof ToastTheme>;
