// What the bank's app can ask of the module: to open pages and to tell of the wallet.
import { filter, firstValueFrom, Subject, take } from 'rxjs';
import { HostError, type HostPort } from '~/host/host_port';
import type { Platform } from '~/host/platform';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { type HostCall, NativeService } from '~/morvel_core/native_service';
import { WalletStateService } from '~/morvel_core/product/wallet_state_service';
import type { Login } from '~/morvel_core/session/login';
import { type Session, SessionService } from '~/morvel_core/session/session_service';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { PostConstruct } from '~/ravel_app/injector/provider';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { dictionary } from '~/toolkit/dictionary';
import { logFailure } from '~/toolkit/log_failure';
import { OpeningCover } from './opening_cover';

const blankPage = 'summary';
/** Time for the last page to go out of sight, in milliseconds. */
const handBackDelay = 200;
/** The host has so long to open a page once the module was loaded while it is in front. */
const firstPageDelay = 2000;

export class TolmoNativeService extends NativeService implements PostConstruct {
  private readonly endpointNamed = new Subject<void>();
  private configured: Promise<unknown> = Promise.resolve();
  /** Calls that open a page which isn't there yet, and the login that they came with. */
  private readonly openings = new Map<HostCall, Login>();
  private lastOpening: Promise<unknown> = Promise.resolve();
  private readonly cover = new OpeningCover();
  private handBackTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    port: HostPort,
    private readonly platform: Platform,
  ) {
    super(port);
  }

  /** Waits for the host to name the server; the services after this one start only then. */
  async postConstruct(): Promise<void> {
    const events = Injector.get(EventService);
    this.configured = firstValueFrom(events.getEvent('finishConfigLoad'));
    this.initChannelsAndHandlers();
    const named = firstValueFrom(this.endpointNamed);
    this.platform.onBack = () => this.goBack();
    this.registerChannel();
    await named;
    events.getEvent('updateProducts').subscribe(() => this.sendWalletInfo());
    Injector.get(SessionService).begun.subscribe((session) => this.changeCustomer(session));
    this.configured.then(() => this.leaveWhenBlank(firstPageDelay));
  }

  override popToNative(): void {
    Injector.find(CheckExpiresSessionService)?.stopTimer();
    this.openings.clear();
    this.closePages();
    clearTimeout(this.handBackTimer);
    this.platform.closeScreen();
  }

  /** The customer who is back on the blank first page goes on to the host, unless a page is about to open. */
  leaveWhenBlank(delay = handBackDelay): void {
    clearTimeout(this.handBackTimer);
    this.handBackTimer = setTimeout(() => {
      const shown = Injector.find(NavigatorKey)?.current.current?.current;
      const isWaiting = this.openings.size > 0 || this.unread.size > 0;
      if (shown?.settings.name === blankPage && !isWaiting) this.popToNative();
    }, delay);
  }

  private initChannelsAndHandlers(): void {
    const handlers: Record<string, (call: HostCall) => unknown> = {
      changeEndpoint: () => this.endpointNamed.next(),
      navigateTo: (call) => this.navigateTo(call),
      getWalletInfo: ({ channelName }) => this.sendWalletInfo(channelName),
      refreshWalletState: ({ channelName }) => this.refreshWalletState(channelName),
    };
    for (const [name, handler] of Object.entries(handlers)) this.handlers.set(name, handler);
  }

  protected override sessionChangedCallback(): void {
    const session = Injector.find(CheckExpiresSessionService);
    if (session?.active) session.prolongate();
  }

  /** All but the server's name waits until the module is complete. Pages open in the order in which the host asks. */
  protected override async handleMethodCall(call: HostCall): Promise<void> {
    if (call.methodName === 'changeEndpoint') return super.handleMethodCall(call);
    if (call.methodName !== 'navigateTo') {
      await this.configured;
      return super.handleMethodCall(call);
    }
    this.openings.set(call, Injector.get(SessionService).newest.login);
    const opening = Promise.all([this.configured, this.lastOpening]).then(() => this.open(call));
    this.lastOpening = opening.catch(() => {});
    return opening;
  }

  private async open(call: HostCall): Promise<void> {
    this.cover.show({ atOnce: Injector.get(SessionService).isUnknown });
    try {
      await super.handleMethodCall(call);
    } finally {
      this.openings.delete(call);
      if (this.openings.size === 0) this.cover.hide();
      // Whoever sees no page goes back to the host.
      this.leaveWhenBlank();
    }
  }

  /** Answers once the page is there; a name that the module doesn't know is an error. */
  private async navigateTo(call: HostCall): Promise<void> {
    const navigator = Injector.get(NavigatorKey).currentState;
    const route =
      this.openings.has(call) &&
      (await navigator.openNamed(call.navigateUrl ?? '', dictionary(call.args ?? undefined)));
    if (!route) throw new HostError('left', 'The customer has left before the page was there');
    Injector.get(CheckExpiresSessionService).prolongate();
  }

  /** Also leads out of a page that takes long to open. */
  private async goBack(): Promise<boolean> {
    const navigator = Injector.get(NavigatorKey).currentState;
    const { isShown } = this.cover;
    if (this.openings.size > 0) {
      this.openings.clear();
      navigator.dropLoading();
      this.cover.hide();
    }
    return isShown ? navigator.canPop() && !Injector.get(SessionService).isUnknown : navigator.maybePop();
  }

  /** Nothing stays of the customer before, nor opens later. */
  private changeCustomer({ login }: Session): void {
    for (const [call, given] of this.openings) if (given !== login) this.openings.delete(call);
    this.closePages();
  }

  private closePages(): void {
    const navigator = Injector.get(NavigatorKey).currentState;
    navigator.dropLoading();
    navigator.popUntil((route) => route === navigator.routes[0]);
  }

  /** Nobody waits for the host's answer: it may be answering the module's. */
  private sendWalletInfo(channelName?: string): void {
    const wallet = Injector.find(WalletStateService)?.getLastWalletState();
    this.callMethod('walletInfo', { wallet: wallet?.toJson() ?? noWallet }, channelName);
  }

  /** A wallet that was read is told by the reload of the products that follows. */
  private refreshWalletState(channelName?: string): void {
    const failed = (reason: unknown) => {
      logFailure('error while update wallet', reason);
      this.callMethod('walletInfo', { wallet: noWallet }, channelName);
    };
    Injector.get(WalletStateService)
      .getWalletInfo()
      .pipe(
        take(1),
        filter((wallets) => wallets.length === 0),
      )
      .subscribe({ next: failed, error: failed });
  }
}

const noWallet = { id: '' };
