// Plays the host at the other end of the real port: for tests in memory, and for the page that plays the bank's app.
import { type Args, type Handler, HostError, HostPort, type HostWire } from '~/host/host_port';

export type HostCall = { channel: string; method: string; args: Args };

type Settings = {
  preferences?: Iterable<readonly [string, unknown]>;
  locale?: string;
  insets?: { top: number; bottom: number; keyboard: number };
};

export class MemoryHost {
  /** Every call of the module on a channel that has a handler, in order. */
  readonly sent: HostCall[] = [];
  /** Hears of each of them before it is answered. */
  onCall: (call: HostCall) => void = () => {};
  readonly preferences: Map<string, unknown>;

  private readonly port: HostPort;
  private greet = () => {};
  private readonly greeted = new Promise<void>((resolve) => {
    this.greet = resolve;
  });

  constructor(wire: HostWire, { preferences = [], locale = 'ru_RU', insets }: Settings = {}) {
    this.port = new HostPort(wire);
    this.preferences = new Map(preferences);
    this.on('wallet_channel', () => null);
    this.on('system', (method, { key, value }) => {
      switch (method) {
        case 'hello':
          // In a step of its own, so that the answer leaves before the calls that waited for it.
          queueMicrotask(this.greet);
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
          throw new HostError('unknown_method', 'The host has no such method');
      }
    });
  }

  /** Calls the module, once it has greeted the host. */
  async call(channel: string, method: string, args?: Args): Promise<unknown> {
    await this.greeted;
    return this.port.call(channel, method, args);
  }

  /** Answers the module's calls on a channel, in place of the handler it had. */
  on(channel: string, handler: Handler): () => void {
    return this.port.handle(channel, (method, args) => {
      const call = { channel, method, args };
      this.sent.push(call);
      this.onCall(call);
      return handler(method, args);
    });
  }
}

/** A host for one test, and the object that the module finds as `window.tolmoHost`. */
export function memoryHost(settings?: Settings): { host: MemoryHost; tolmoHost: MessagePort } {
  const { port1, port2 } = new MessageChannel();
  return { host: new MemoryHost(port1, settings), tolmoHost: port2 };
}
