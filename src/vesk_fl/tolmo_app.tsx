// The bank's application. It gives the framework the bank's own services, routes, texts, themes and settings.
import type { ComponentChildren } from 'preact';
import { firstValueFrom, of } from 'rxjs';
import { HttpAuth } from '~/morvel_core/api_client/http_auth';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { ConstantsTheme } from '~/morvel_core/constants_theme';
import { NativeService } from '~/morvel_core/native_service';
import { SessionService } from '~/morvel_core/session/session_service';
import { appModules } from '~/ravel_app/app/app_module';
import { RavelApp } from '~/ravel_app/app/ravel_app';
import { ConfigLoader } from '~/ravel_app/config/config_loader';
import { StartConfig } from '~/ravel_app/config/start_config';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { logFailure } from '~/toolkit/log_failure';
import type { NavigatorObserver } from '~/toolkit/navigator';
import { environment } from './environment';
import { localizationData } from './localization';
import { providers } from './providers';
import { routers } from './routers';
import { darkConstants, lightConstants } from './themes/palettes';
import css from './tolmo_app.module.css';

/** The server's address is empty here, because the host sends it later. No configuration is loaded from a server. */
class TolmoStartConfig extends StartConfig {
  readonly baseUrl = '';
}
class TolmoConfigLoader extends ConfigLoader {
  protected load = () => of({});
}

export class TolmoApp extends RavelApp {
  readonly localized = localizationData;
  override deferredLocalized = async () => (await import('./deferred_localization')).deferredLocalization;
  readonly routers = routers;
  readonly themes = Object.entries({ light: lightConstants, dark: darkConstants }).map(([modeName, constants]) => ({
    modeName,
    buildThemes: () => [ConstantsTheme.with(constants)],
    loadThemes: async () => (await import('./look')).shellThemes,
  }));

  layouts = async () => (await import('./look')).layouts;

  providers = () => providers(this.props.port, this.device);

  /** After a page has closed, returns the customer to the host if only the blank first page is left. */
  override readonly observers = [pageClosedObserver];

  override initState(): void {
    super.initState();
    this.device.setSystemBars(this.mode === 'dark' ? 'dark' : 'light', this.mode === 'dark' ? '#121212' : '#ffffff');
  }

  async bootstrap(): Promise<void> {
    const loader = new TolmoConfigLoader(async () => {
      const modules = await Promise.all(appModules.map((module) => module.moduleEnvironment));
      return Object.assign({}, ...modules, environment);
    }, new TolmoStartConfig());
    const events = Injector.get(EventService);
    events.getEvent('updateRights').subscribe(() => this.updateRights());
    await firstValueFrom(loader.init());
    events.getEvent('logout').subscribe(logOut);
  }

  /** The service that updates the rights may not be loaded yet. If so, loads it and sends the event again. */
  private async updateRights(): Promise<void> {
    if (this.services.areComplete) return;
    try {
      await this.services.complete();
      Injector.get(EventService).next('updateRights');
    } catch (error) {
      logFailure('update rights', error);
    }
  }

  onDown(): void {
    Injector.find(CheckExpiresSessionService)?.updateSessionServerState();
  }

  override build(): ComponentChildren {
    return (
      <div class={css.app} style={{ colorScheme: this.mode }}>
        {super.build()}
      </div>
    );
  }
}

const leaveWhenBlank = () => Injector.find(NativeService)?.leaveWhenBlank();
const pageClosedObserver: NavigatorObserver = {
  didPop: leaveWhenBlank,
  didRemove: leaveWhenBlank,
  didReplace: leaveWhenBlank,
};

/**
 * Called when the bank has ended the session. Forgets the customer, even if signing out fails on the server. If the
 * customer was using the module, the host is told the reason.
 */
function logOut(): void {
  const host = Injector.get(NativeService);
  Injector.get(HttpAuth)
    .logout()
    .subscribe({ error: () => {} });
  Injector.get(SessionService).end();
  if (Injector.get(CheckExpiresSessionService).active) host.callMethod('sessionExpired');
  host.popToNative();
}
