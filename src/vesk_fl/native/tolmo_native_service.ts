// Answers the host app, which drives the module over "wallet_channel": it names the server and the session, opens pages
// and asks for the wallet's state.
import { filter, firstValueFrom, map, type Observable, Subject, take } from 'rxjs';
import * as v from 'valibot';
import { type Args, HostError, type HostPort } from '~/host/host_port';
import type { Platform } from '~/host/platform';
import { HttpBankService } from '~/morvel_core/api_client/interceptor_bank_client';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { CustomerService } from '~/morvel_core/customers/customer_service';
import { isSafeServer, originOf } from '~/morvel_core/http/server_address';
import { NativeService } from '~/morvel_core/native_service';
import { ProductService } from '~/morvel_core/product/product_service';
import { WalletStateService } from '~/morvel_core/product/wallet_state_service';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { PostConstruct } from '~/ravel_app/injector/provider';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { dictionary } from '~/toolkit/dictionary';

export const walletChannel = 'wallet_channel';
const blankPage = 'summary';
const sessionCookie = 'JSESSIONID';
/** Time for the last page to go out of sight, in milliseconds. */
const handBackDelay = 200;

const text = v.nullish(v.string());
const callSchema = v.object({
  methodName: v.string(),
  /** "JSESSIONID=…" */
  sessionId: text,
  endpoint: text,
  /** Only the text "true" counts. */
  refreshCustomers: v.optional(v.unknown()),
  refreshProducts: v.optional(v.unknown()),
  baseUrl: text,
  navigateUrl: text,
  args: v.nullish(v.record(v.string(), v.unknown())),
  channelName: text,
});
type Call = v.InferOutput<typeof callSchema>;

export class TolmoNativeService extends NativeService implements PostConstruct {
  private readonly endpointNamed = new Subject<void>();
  private started = false;
  private owesReload = false;
  private handBackTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly port: HostPort,
    private readonly platform: Platform,
  ) {
    super();
  }

  /** Waits for the host to name the server; the services after this one start only then. */
  async postConstruct(): Promise<void> {
    const events = Injector.get(EventService);
    const configured = firstValueFrom(events.getEvent('finishConfigLoad'));
    this.platform.onBack = () => Injector.get(NavigatorKey).currentState.maybePop();
    const named = firstValueFrom(this.endpointNamed);
    this.port.handle(walletChannel, async (_name, args) => {
      const call = readCall(args);
      if (call.methodName !== 'changeEndpoint') await configured;
      return this.answer(call);
    });
    await named;
    this.started = true;
    events.getEvent('updateProducts').subscribe(() => this.sendWalletInfo());
  }

  override async callMethod(methodName: string, args: Args = {}, channelName = walletChannel): Promise<unknown> {
    if (channelName !== walletChannel) return undefined;
    try {
      return await this.port.call(walletChannel, methodName, args);
    } catch (error) {
      console.warn(`The host failed at ${methodName}: ${error instanceof HostError ? error.code : 'not sent'}`);
      return undefined;
    }
  }

  override popToNative(): void {
    Injector.find(CheckExpiresSessionService)?.stopTimer();
    const navigator = Injector.get(NavigatorKey).currentState;
    navigator.dropLoading();
    navigator.popUntil((route) => route === navigator.routes[0]);
    clearTimeout(this.handBackTimer);
    this.platform.closeScreen();
  }

  /** The customer who is back on the blank first page goes on to the host. */
  leaveWhenBlank(): void {
    clearTimeout(this.handBackTimer);
    this.handBackTimer = setTimeout(() => {
      const shown = Injector.find(NavigatorKey)?.current.current?.current;
      if (shown?.settings.name === blankPage) this.popToNative();
    }, handBackDelay);
  }

  private readonly handlers = new Map<string, (call: Call) => unknown>([
    ['changeEndpoint', () => this.endpointNamed.next()],
    ['navigateTo', (call) => this.navigateTo(call)],
    ['getWalletInfo', ({ channelName }) => this.sendWalletInfo(channelName)],
    ['refreshWalletState', ({ channelName }) => this.refreshWalletState(channelName)],
  ]);

  /** Whatever is asked, the session and the server that come with it are taken over first. */
  private async answer(call: Call): Promise<void> {
    const handler = this.handlers.get(call.methodName);
    const sessionChanged = this.takeSession(call.sessionId ?? undefined);
    const client = Injector.get(HttpBankService);
    const server = originOf(client.baseUrl);
    if (call.methodName === 'changeEndpoint') this.changeEndpoint(call.baseUrl ?? '');
    const isOther = (address: string) => server !== '' && address !== '' && originOf(address) !== server;
    // Owed until it has succeeded. Before the start the services aren't ready for it.
    this.owesReload ||= sessionChanged || isOther(client.baseUrl) || isOther(call.endpoint ?? '');
    if (this.started) {
      const { owesReload } = this;
      if (owesReload || call.refreshCustomers === 'true') {
        await loaded(Injector.get(CustomerService).initialize({ force: true }));
      }
      if (owesReload || call.refreshProducts === 'true') await loaded(Injector.get(ProductService).initialize());
      this.owesReload = false;
    }
    if (!handler) throw new HostError('unknown_method', `The module has no method of this name`);
    await handler(call);
  }

  private takeSession(given: string | undefined): boolean {
    const client = Injector.get(HttpBankService);
    const current = client.cookies.find(({ name }) => name === sessionCookie)?.value;
    const changed = given?.replaceAll(`${sessionCookie}=`, '') !== current;
    const session = Injector.find(CheckExpiresSessionService);
    if (changed && session?.active) session.prolongate();
    client.setCookiesFromString(given);
    return changed;
  }

  private changeEndpoint(baseUrl: string): void {
    if (!baseUrl) return;
    if (!isSafeServer(baseUrl)) throw new HostError('bad_endpoint', 'The server must have an https address');
    Injector.get(HttpBankService).setBaseUrl(() => baseUrl);
  }

  /** Answers once the page is there; a name that the module doesn't know is an error. */
  private async navigateTo({ navigateUrl, args }: Call): Promise<void> {
    clearTimeout(this.handBackTimer);
    const navigator = Injector.get(NavigatorKey).currentState;
    const route = await navigator.openNamed(navigateUrl ?? '', dictionary(args ?? undefined));
    if (!route) throw new Error('The customer has left meanwhile');
    Injector.get(CheckExpiresSessionService).prolongate();
  }

  private sendWalletInfo(channelName?: string | null): Promise<unknown> {
    const wallet = Injector.find(WalletStateService)?.getLastWalletState();
    return this.callMethod('walletInfo', { wallet: wallet?.toJson() ?? noWallet }, channelName ?? undefined);
  }

  /** A wallet that was read is told by the reload of the products that follows. */
  private refreshWalletState(channelName?: string | null): void {
    const failed = (reason: string) => {
      console.warn(`error while update wallet${reason}`);
      this.callMethod('walletInfo', { wallet: noWallet }, channelName ?? undefined);
    };
    Injector.get(WalletStateService)
      .getWalletInfo()
      .pipe(
        take(1),
        filter((wallets) => wallets.length === 0),
        map(() => ', wallet empty'),
      )
      .subscribe({ next: failed, error: (error) => failed(`: ${error}`) });
  }
}

const noWallet = { id: '' };

function readCall(args: Args): Call {
  const call = v.safeParse(callSchema, { ...args });
  if (call.success) return call.output;
  const [field] = call.issues.map((issue) => v.getDotPath(issue));
  throw new HostError('bad_call', `The argument "${field}" is missing or of the wrong kind`);
}

/** A session that is lost meanwhile ends the call. */
async function loaded(loading: Observable<unknown>): Promise<void> {
  const value = await firstValueFrom(loading, { defaultValue: undefined });
  if (value === undefined) throw new HostError('session_lost', 'The session has ended');
}
