// Options for pages that open over another page, as a sheet from below or as a dialog that fades in. The page below is
// dimmed by a barrier.
import { Device } from '~/host/device';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { data, defineTheme } from '~/ravel_app/themes/define_theme';
import type { RouteOptions } from '~/toolkit/route';
import { NavigatorKey } from './navigator_key';

export const AdaptiveModalTheme = defineTheme('AdaptiveModalTheme', {
  /**
   * Whether sheets stay clear of the system bars and the keyboard. If not, their layouts must ensure that. Dialogs
   * always stay clear of them.
   */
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
      const device = Injector.get(Device);
      // While the keyboard is open, don't close the sheet: the tap beside the sheet was meant to close the keyboard.
      if (!dismissible || (kind === 'modal' && device.insets.keyboard > 0)) device.playAlert();
      else Injector.get(NavigatorKey).currentState.maybePop();
    },
  };
}
