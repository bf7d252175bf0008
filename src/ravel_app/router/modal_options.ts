// How pages open over another: as a sheet from below or as a dialog that fades in, both over a barrier.
import { Platform } from '~/host/platform';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { data, defineTheme } from '~/ravel_app/themes/define_theme';
import type { RouteOptions } from '~/toolkit/route';
import { NavigatorKey } from './navigator_key';

export const AdaptiveModalTheme = defineTheme('AdaptiveModalTheme', {
  /** Sheets keep clear of the system's bars and of the keyboard, whatever their layout. Dialogs always do. */
  useSafeArea: data(true),
});

const kinds = {
  modal: { look: 'sheet', barrier: 'rgb(0 0 0 / 54%)' },
  popup: { look: 'fade', barrier: 'rgb(0 0 0 / 50%)' },
} as const;

export function modalOptions(kind: keyof typeof kinds, dismissible: boolean): RouteOptions {
  return {
    ...kinds[kind],
    safeArea: (context) => kind === 'popup' || CascadeTheme.of(context, AdaptiveModalTheme).useSafeArea,
    onBarrierTap: () => {
      const platform = Injector.get(Platform);
      // With the keyboard up a tap beside the sheet means the keyboard.
      if (!dismissible || (kind === 'modal' && platform.insets.keyboard > 0)) platform.playAlert();
      else Injector.get(NavigatorKey).currentState.maybePop();
    },
  };
}
