// An optional guard: on the first page, the customer must press back twice to leave the module.
import type { ComponentChildren } from 'preact';
import { Device } from '~/host/device';
import { OnWillPopScope } from '~/ravel_app/async_page/on_will_pop_scope';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';

/** Maximum time between the two presses, in milliseconds. */
const pressWindow = 1000;

export class ExitAppWidget extends L10n(OnWillPopScope(State<{ children?: ComponentChildren }>)) {
  private pressed = Number.NEGATIVE_INFINITY;

  onWillPopScope(): boolean {
    const config = Injector.find(Config);
    if (!config?.get('ovant.exit.app.guard.active') || navigatorOf(this).canPop()) return true;
    const now = performance.now();
    if (now - this.pressed < pressWindow) Injector.get(Device).closeScreen();
    this.pressed = now;
    const timeLive = Number.parseFloat(String(config.get('ovant.exit.app.toast.duration'))) || 1;
    import('~/ravel_app/toast/toast').then(({ Toast }) =>
      Toast.of(this, 'exitApp').show(this.l10n('exitAppLabel'), { textColor: 'white', timeLive }),
    );
    return false;
  }

  build(): ComponentChildren {
    return this.props.children;
  }
}
