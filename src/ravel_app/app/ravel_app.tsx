// The root of the application. It combines the services, routes, layouts, texts and icons of the feature modules with
// those of the shell, which is the bank's subclass of `RavelApp`.
import type { ComponentChildren } from 'preact';
import { Device } from '~/host/device';
import { HostPort } from '~/host/host_port';
import { type Icons, registerIcons } from '~/ravel_app/icons/registered_icons';
import { AppServices, type ProviderList } from '~/ravel_app/injector/app_services';
import { Injector } from '~/ravel_app/injector/injector';
import { provide } from '~/ravel_app/injector/provider';
import { AppLocale } from '~/ravel_app/localization/app_locale';
import { LocalizationProvider } from '~/ravel_app/localization/localization_provider';
import { AppPageRouter, PageRoute } from '~/ravel_app/router/app_page_router';
import type { FoundPage } from '~/ravel_app/router/find_page';
import { registerLayouts } from '~/ravel_app/router/layout_resolver';
import { mergeRouters } from '~/ravel_app/router/merge_routers';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import type { PageRouter } from '~/ravel_app/router/page_router';
import { ProxyNavigator } from '~/ravel_app/router/proxy_navigator';
import { AppThemes } from '~/ravel_app/themes/app_themes';
import { logFailure } from '~/toolkit/log_failure';
import { Navigator, type NavigatorObserver } from '~/toolkit/navigator';
import type { RouteSettings } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { appModules, type LayoutFunction } from './app_module';
import { PageFailure } from './page_failure';
import { PageLoading } from './page_loading';

type Props = { port: HostPort; device: Device };

/**
 * DOM events that show that the customer is active. "pointerdown" isn't enough: typing on the phone's keyboard and
 * using a screen reader don't trigger it.
 */
const activityEvents = ['pointerdown', 'input', 'click'];

export abstract class RavelApp extends AppLocale(AppThemes(State<Props>)) {
  readonly device = this.props.device;
  readonly localization: LocalizationProvider = new LocalizationProvider(this.device);
  readonly navigatorKey = new NavigatorKey();
  protected services = new AppServices([]);
  private pages = new AppPageRouter([]);
  private hasLayouts = false;

  /** The shell's services. If a module provides a service with the same key, the module's service is used instead. */
  abstract providers(): ProviderList;
  abstract readonly routers: readonly PageRouter[];
  /** Loads the shell's layouts. Called before a page with a layout opens for the first time. */
  abstract layouts(): Promise<Readonly<Record<string, LayoutFunction>>>;
  /**
   * The shell's icons. If several icons have the same name, the shell's icon takes precedence over a module's, and a
   * module's over the framework's.
   */
  readonly icons: Icons = {};
  /** Called once the services have started, or have failed to start. */
  abstract bootstrap(): Promise<void>;
  /** Called each time the customer does something, anywhere on the screen. */
  abstract onDown(): void;
  readonly observers: readonly NavigatorObserver[] = [];

  override initState(): void {
    super.initState();
    registerIcons(...appModules.map((module) => module.moduleIcons ?? {}), this.icons);
    this.pages = new AppPageRouter(
      appModules.reduce((table, module) => mergeRouters(table, module.moduleRouters), this.routers),
      this.prepare,
      this.loadDeferred,
    );
    for (const event of activityEvents) document.addEventListener(event, this.listener, { capture: true });
    this.start();
  }

  override dispose(): void {
    for (const event of activityEvents) document.removeEventListener(event, this.listener, { capture: true });
    super.dispose();
  }

  build(): ComponentChildren {
    const { navigatorKey } = this;
    return (
      <ProxyNavigator ref={navigatorKey.root} navigatorKey={navigatorKey} pages={this.pages}>
        <Navigator
          ref={navigatorKey.stack}
          initial="/"
          routeFor={this.routeFor}
          observers={[this.routeGroupObserver, ...this.observers]}
          failure={() => <PageFailure />}
          waiting={() => <PageLoading />}
        />
      </ProxyNavigator>
    );
  }

  private readonly listener = () => this.onDown();

  private readonly routeFor = async ({ name = '', arguments: args }: RouteSettings) => {
    const { pages } = this;
    return pages.routeOf(await pages.load(pages.find(name)), args);
  };

  /**
   * Loads what the application provides for a page: downloaded texts and, for pages with a layout, layouts and themes.
   */
  private readonly prepare = async ({ levels }: FoundPage) => {
    const layoutsAndThemes = levels.some(({ layout }) => layout) && [this.loadLayouts(), this.loadThemes()];
    await Promise.all([this.localization.load(), ...(layoutsAndThemes || [])]);
  };

  /**
   * Loads the deferred services, texts and icons, which the application doesn't need at the start. Does nothing while
   * the first page is loading, because that page is blank and doesn't need them either.
   */
  private readonly loadDeferred = async () => {
    if (!this.navigatorKey.currentRoute) return;
    const icons = import('~/ravel_app/icons/icons_resolver').then(({ loadDeferredIcons }) => loadDeferredIcons());
    await Promise.all([this.services.complete(), this.loadDeferredTexts(), icons]);
  };

  private async loadLayouts(): Promise<void> {
    if (this.hasLayouts) return;
    registerLayouts(...appModules.map((module) => module.moduleLayouts ?? {}), await this.layouts());
    this.hasLayouts = true;
  }

  /** Makes `Injector` look for services in the top page's route group first. */
  private readonly activateRouteGroup = () => {
    const page = this.navigatorKey.currentState.routes.findLast((route) => route instanceof PageRoute);
    Injector.activeModulePath = page?.modulePath;
  };
  private readonly routeGroupObserver: NavigatorObserver = {
    didPush: this.activateRouteGroup,
    didPop: this.activateRouteGroup,
    didRemove: this.activateRouteGroup,
    didReplace: this.activateRouteGroup,
  };

  private async start(): Promise<void> {
    this.services = new AppServices([
      provide(NavigatorKey, () => this.navigatorKey),
      provide(HostPort, () => this.props.port),
      provide(Device, () => this.device),
      provide(LocalizationProvider, () => this.localization),
      ...this.providers(),
      ...appModules.flatMap((module) => module.moduleProviders),
    ]);
    const all = appModules.some((module) => module.moduleProviders.length > 0 && !module.startsWithoutDeferred);
    try {
      await this.services.start({ all });
      Injector.injAwait.next(true);
    } catch (error) {
      logFailure('ERROR', error);
    }
    await this.bootstrap();
  }
}
