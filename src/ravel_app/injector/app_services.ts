// The application's services, of which some can come later than the others.
import { logFailure } from '~/toolkit/log_failure';
import { Injector } from './injector';
import type { Provider } from './provider';

/**
 * Stands in a list for providers whose code is large. They are made when the first page opens after the blank one, or
 * at the start where a service needs them. Their factories take what they need from `Injector`, and none has `multi`.
 */
export type LateProviders = () => Promise<readonly Provider[]>;

/** Of two providers with one key the later counts, whichever is made first. */
export type ProviderList = readonly (Provider | LateProviders)[];

/** Milliseconds until the start tries again to load what it needs. */
const pause = 2500;

export class AppServices {
  /** Whether the late services are made too, or are being made at the start. */
  areComplete = false;
  private completing: Promise<void> | undefined;

  constructor(private readonly list: ProviderList) {}

  /** Makes and starts the services: all of them if told so, or if one depends on a late one. */
  async start({ all = false } = {}): Promise<void> {
    const early = this.list.filter((entry) => typeof entry !== 'function');
    const isMissing = ({ dependsOn }: Provider, index: number) =>
      dependsOn.some((key) => !early.slice(0, index).some((provider) => provider.key === key));
    this.areComplete = all || early.some(isMissing);
    await Injector.createProvider(this.areComplete ? await this.loadAtLast() : early);
  }

  /** Makes the late services if the start did without. After a failure it can be tried again. */
  async complete(): Promise<void> {
    if (this.areComplete) return;
    this.completing ??= this.makeLate().finally(() => {
      this.completing = undefined;
    });
    await this.completing;
  }

  private async makeLate(): Promise<void> {
    const providers = await this.load();
    const isReplaced = ({ key }: Provider, index: number) =>
      Injector.rootProviders.has(key) && providers.slice(index + 1).some((provider) => provider.key === key);
    const late = providers.filter((provider, index) => !this.list.includes(provider) && !isReplaced(provider, index));
    await Injector.createProvider(late);
    this.areComplete = true;
  }

  /** Tries until it succeeds: without the list there would be no service at all, and nobody to answer the host. */
  private async loadAtLast(): Promise<readonly Provider[]> {
    try {
      return await this.load();
    } catch (error) {
      logFailure('ERROR', error);
      await new Promise((resolve) => setTimeout(resolve, pause));
      return this.loadAtLast();
    }
  }

  private async load(): Promise<readonly Provider[]> {
    return (await Promise.all(this.list.map((entry) => (typeof entry === 'function' ? entry() : entry)))).flat();
  }
}
