// Simulates the host, at the other end of the module's real port. For tests, and for the page that simulates the bank's
// app.
import { type Args, type Handler, HostError, HostPort, type HostWire } from '~/host/host_port';

export type HostCall = { channel: string; method: string; args: Args };

type Settings = {
  preferences?: Iterable<readonly [string, unknown]>;
  locale?: string;
  insets?: { top: number; bottom: number; keyboard: number };
};

export class MemoryHost {
  /** All calls of the module on channels that have a handler, in order. */
  readonly sent: HostCall[] = [];
  /** Called with each call of the module before the call is answered. */
  onCall: (call: HostCall) => void = () => {};
  readonly preferences: Map<string, unknown>;

  private readonly port: HostPort;
  private resolveHello = () => {};
  private readonly helloReceived = new Promise<void>((resolve) => {
    this.resolveHello = resolve;
  });

  constructor(wire: HostWire, { preferences = [], locale = 'ru_RU', insets }: Settings = {}) {
    this.port = new HostPort(wire);
    this.preferences = new Map(preferences);
    this.on('wallet_channel', () => null);
    this.on('system', (method, { key, value }) => {
      switch (method) {
        case 'hello':
          // Wait for a microtask, so that this reply is sent before the calls that wait for it.
          queueMicrotask(this.resolveHello);
          return { preferences: Object.fromEntries(this.preferences), locale, device: 'Google Pixel 8', insets };
        case 'setPreference':
          if (value === null) this.preferences.delete(String(key));
          else this.preferences.set(String(key), value);
          return null;
        case 'setSystemBars':
        case 'playAlert':
        case 'closeScreen':
          return null;
        default:
          throw new HostError('unknown_method', `The channel "system" has no method "${method}"`);
      }
    });
  }

  /** Calls the module, but not before the module has called `hello`. */
  async call(channel: string, method: string, args?: Args): Promise<unknown> {
    await this.helloReceived;
    return this.port.call(channel, method, args);
  }

  /**
   * Handles the module's calls on a channel, until the returned function is called. Replaces the channel's earlier
   * handler.
   */
  on(channel: string, handler: Handler): () => void {
    return this.port.handle(channel, (method, args) => {
      const call = { channel, method, args };
      this.sent.push(call);
      this.onCall(call);
      return handler(method, args);
    });
  }
}

/** Creates a host for a test, and the port that the module finds as `window.tolmoHost`. */
export function memoryHost(settings?: Settings): { host: MemoryHost; tolmoHost: MessagePort } {
  const { port1, port2 } = new MessageChannel();
  return { host: new MemoryHost(port1, settings), tolmoHost: port2 };
}
