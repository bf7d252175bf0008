// Handles the host's calls on the channel "wallet_channel". Through these calls, the host sets the server and the
// session, opens pages and asks about the wallet.
import { firstValueFrom, map, type Observable, Subject } from 'rxjs';
import * as v from 'valibot';
import { type Args, HostError, type HostPort } from '~/host/host_port';
import { Injector } from '~/ravel_app/injector/injector';
import { navigatorOf } from '~/toolkit/navigator';
import type { Context } from '~/toolkit/state';
import { CustomerService } from './customers/customer_service';
import { isSafeServer, originOf } from './http/server_address';
import { ProductService } from './product/product_service';
import { SessionService } from './session/session_service';

export const walletChannel = 'wallet_channel';

const text = v.nullish(v.string(), () => undefined);
const callSchema = v.object({
  methodName: v.string(),
  /** The session's cookie, "JSESSIONID=…". */
  sessionId: text,
  endpoint: text,
  /** The text "true" reloads the customers or the products. Other values are ignored. */
  refreshCustomers: v.optional(v.unknown()),
  refreshProducts: v.optional(v.unknown()),
  baseUrl: text,
  navigateUrl: text,
  args: v.nullish(v.record(v.string(), v.unknown())),
  channelName: text,
});
export type HostCall = v.InferOutput<typeof callSchema>;

type Answer = (call: HostCall) => unknown;
/**
 * Handles one of the host's methods. A handler runs after the customers and products have been loaded, or immediately
 * if `needsCustomer` is false.
 */
export type HostCallHandler = Answer | { readonly needsCustomer: false; readonly answer: Answer };

/** To support more methods of the host, an application overrides `initChannelsAndHandlers` and adds to `handlers`. */
export abstract class NativeService {
  /** Handlers by method name. The host gets its reply when the handler's promise resolves. */
  protected readonly handlers = new Map<string, HostCallHandler>();

  /** Messages that the customer hasn't read yet. While there are any, `leaveWhenBlank` does nothing. */
  readonly unread = new Set<unknown>();

  /** Emits when a page that the host has requested has opened on top of all others. */
  readonly pageOpened = new Subject<void>();

  constructor(protected readonly port: HostPort) {}

  /** Closes all pages and returns the customer to the host's own screens. */
  abstract popToNative(): void;

  /** Returns the customer to the host's own screens if no page is open any more. */
  abstract leaveWhenBlank(): void;

  /** Opens the page that the host asks for. */
  protected abstract navigateTo(call: HostCall): unknown;

  /** Calls a method of the host. Never fails, and sends nothing if `channelName` isn't "wallet_channel". */
  async callMethod(methodName: string, args: Args = {}, channelName = walletChannel): Promise<void> {
    if (channelName === walletChannel) await this.port.tryCall(walletChannel, methodName, args);
  }

  /** Starts to handle the host's calls. If a call contains a session, the module switches to that session first. */
  protected initChannelsAndHandlers(): void {
    this.handlers.set('navigateTo', (call) => this.navigateTo(call));
    this.port.handle(walletChannel, async (name, args) => {
      // Log only the name, because the arguments may contain a session's cookie.
      console.debug(`Method channel "${walletChannel}" handled >>> ${name}`);
      const call = readCall(args);
      this.applySession(call);
      await this.handleMethodCall(call);
    });
  }

  /** Called when one of the host's calls begins a new session. */
  protected sessionChangedCallback(): void {}

  protected async handleMethodCall(call: HostCall): Promise<void> {
    const handler = this.handlers.get(call.methodName);
    if (typeof handler === 'object') {
      await handler.answer(call);
      return;
    }
    await this.refresh(call);
    if (!handler) throw new HostError('unknown_method', 'The module has no method of this name');
    await handler(call);
  }

  /**
   * Resolves when the customers and products of the newest session are loaded. Reloads them if the host asks for it.
   * Fails with "session_lost" if the session ends meanwhile.
   */
  protected async refresh(call: HostCall): Promise<void> {
    const sessions = Injector.get(SessionService);
    let { login } = sessions.newest;
    let isLoaded = await this.load(call);
    // The host can hand over another session while the data of this one is loading.
    while (sessions.newest.login !== login) {
      login = sessions.newest.login;
      isLoaded = await this.load(call);
    }
    if (!isLoaded) throw sessionLost();
  }

  private applySession({ methodName, sessionId, baseUrl }: HostCall): void {
    const server = (methodName === 'changeEndpoint' && baseUrl) || undefined;
    if (server && !isSafeServer(server)) throw new HostError('bad_endpoint', 'The server must have an https address');
    if (Injector.get(SessionService).handOver({ id: sessionId, server })) this.sessionChangedCallback();
  }

  /** Resolves with false if the session is lost meanwhile. */
  private async load({ endpoint = '', refreshCustomers, refreshProducts }: HostCall): Promise<boolean> {
    const sessions = Injector.get(SessionService);
    const isOtherServer = endpoint !== '' && originOf(endpoint) !== originOf(sessions.newest.login.server);
    const force = isOtherServer || refreshCustomers === 'true';
    if (!(await hasValue(Injector.get(CustomerService).initialize({ force })))) return false;
    const { current } = sessions;
    const canReuseProducts = current.isLoaded && !isOtherServer && refreshProducts !== 'true';
    if (canReuseProducts && !current.areProductsStale) return true;
    current.areProductsStale = false;
    try {
      current.isLoaded = await hasValue(Injector.get(ProductService).initialize());
    } catch (failure) {
      current.areProductsStale = true;
      // If the products can't be reloaded, for example without a connection, the customer continues with the known
      // ones.
      if (!canReuseProducts) throw failure;
    }
    return current.isLoaded;
  }
}

export const sessionLost = () => new HostError('session_lost', 'The session has ended');

const hasValue = (loading: Observable<unknown>) =>
  firstValueFrom(loading.pipe(map(() => true)), { defaultValue: false });

function readCall(args: Args): HostCall {
  const call = v.safeParse(callSchema, { ...args });
  if (call.success) return call.output;
  const [field] = call.issues.map((issue) => v.getDotPath(issue));
  throw new HostError('bad_call', `The argument "${field}" is missing or of the wrong kind`);
}

/**
 * For a page's own back button. Like the phone's back button, it goes back one page, or returns to the host from the
 * last page.
 */
export async function goBack(context: Context): Promise<void> {
  if (!(await navigatorOf(context).maybePop())) Injector.find(NativeService)?.popToNative();
}
