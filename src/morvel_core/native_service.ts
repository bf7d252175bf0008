// The host app drives the module over "wallet_channel": it names the server and session, and asks for pages and more.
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
export type HostCall = v.InferOutput<typeof callSchema>;

type Answer = (call: HostCall) => unknown;
/** The answer waits until the customers and products are there, unless the handler says that it needs none. */
export type HostCallHandler = Answer | { readonly needsCustomer: false; readonly answer: Answer };

/** An application adds what else its host can ask for in `initChannelsAndHandlers`. */
export abstract class NativeService {
  /** What the host can ask for, by name. The answer waits for what a handler gives. */
  protected readonly handlers = new Map<string, HostCallHandler>();

  /** What the customer is to read yet. Until they have, the module doesn't leave by itself. */
  readonly unread = new Set<unknown>();

  /** Tells that a page which the host has asked for lies over all others now. */
  readonly pageOpened = new Subject<void>();

  constructor(protected readonly port: HostPort) {}

  /** Closes all pages and hands the customer back to the host's own screens. */
  abstract popToNative(): void;

  /** Hands the customer back as `popToNative` does, but only when no page is left. */
  abstract leaveWhenBlank(): void;

  /** Opens a page. */
  protected abstract navigateTo(call: HostCall): unknown;

  /** Tells the host. Its failure changes nothing for the module; a call on a channel that doesn't exist isn't sent. */
  async callMethod(methodName: string, args: Args = {}, channelName = walletChannel): Promise<void> {
    if (channelName === walletChannel) await this.port.tell(walletChannel, methodName, args);
  }

  /** From then on the host's calls are answered. The session that comes with a call is taken over first. */
  protected initChannelsAndHandlers(): void {
    this.handlers.set('navigateTo', (call) => this.navigateTo(call));
    this.port.handle(walletChannel, async (name, args) => {
      // Only the name: what comes with it may be a session.
      console.debug(`Method channel "${walletChannel}" handled >>> ${name}`);
      const call = readCall(args);
      this.takeSession(call);
      await this.handleMethodCall(call);
    });
  }

  /** Runs when the host hands over another session than before. */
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

  /** When it ends, the newest session's customers and products are there, read anew when the host wants it. */
  protected async refresh(call: HostCall): Promise<void> {
    const sessions = Injector.get(SessionService);
    let { login } = sessions.newest;
    let isLoaded = await this.load(call);
    // The host can hand over another session meanwhile.
    while (sessions.newest.login !== login) {
      login = sessions.newest.login;
      isLoaded = await this.load(call);
    }
    if (!isLoaded) throw sessionLost();
  }

  private takeSession({ methodName, sessionId, baseUrl }: HostCall): void {
    const server = (methodName === 'changeEndpoint' && baseUrl) || undefined;
    if (server && !isSafeServer(server)) throw new HostError('bad_endpoint', 'The server must have an https address');
    if (Injector.get(SessionService).handOver({ id: sessionId, server })) this.sessionChangedCallback();
  }

  /** False when the session is lost meanwhile. */
  private async load({ endpoint = '', refreshCustomers, refreshProducts }: HostCall): Promise<boolean> {
    const sessions = Injector.get(SessionService);
    const isElsewhere = endpoint !== '' && originOf(endpoint) !== originOf(sessions.newest.login.server);
    const force = isElsewhere || refreshCustomers === 'true';
    if (!(await hasValue(Injector.get(CustomerService).initialize({ force })))) return false;
    const { current } = sessions;
    const isKnown = current.isLoaded && !isElsewhere && refreshProducts !== 'true';
    if (isKnown && !current.isOld) return true;
    current.isOld = false;
    try {
      current.isLoaded = await hasValue(Injector.get(ProductService).initialize());
    } catch (failure) {
      current.isOld = true;
      // Without a connection the customer goes on with what is known.
      if (!isKnown) throw failure;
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

/** What a page's own way back does: the same as the phone's button, which leaves the module from its only page. */
export async function goBack(context: Context): Promise<void> {
  if (!(await navigatorOf(context).maybePop())) Injector.find(NativeService)?.popToNative();
}
