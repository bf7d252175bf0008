// Creates the application's services, some of them later than the others.
import { logFailure } from '~/toolkit/log_failure';
import { Injector } from './injector';
import type { Provider } from './provider';

/**
 * A function that loads providers whose code is large. The provider list contains the function in place of these
 * providers. Their services, the deferred services, are created before the first page that needs them opens, or at the
 * start if another service depends on them. Deferred providers must not use `dependsOn` or `multi`. Their factories get
 * other services from `Injector`.
 */
export type DeferredProviders = () => Promise<readonly Provider[]>;

/**
 * If several providers have the same key, the last one in the list is used, even if its service is created earlier than
 * the others.
 */
export type ProviderList = readonly (Provider | DeferredProviders)[];

/** Milliseconds to wait before the deferred providers are loaded again after a failure. */
const retryDelay = 2500;

export class AppServices {
  /** Whether the deferred services have been created too, or are being created during the start. */
  areComplete = false;
  private completing: Promise<void> | undefined;

  constructor(private readonly list: ProviderList) {}

  /**
   * Creates and starts the services. Deferred services are included if `all` is set or if another service depends on
   * one of them.
   */
  async start({ all = false } = {}): Promise<void> {
    const early = this.list.filter((entry) => typeof entry !== 'function');
    const isMissing = ({ dependsOn }: Provider, index: number) =>
      dependsOn.some((key) => !early.slice(0, index).some((provider) => provider.key === key));
    this.areComplete = all || early.some(isMissing);
    await Injector.createProvider(this.areComplete ? await this.loadWithRetries() : early);
  }

  /** Creates the deferred services, unless the start has included them. Can be called again after a failure. */
  async complete(): Promise<void> {
    if (this.areComplete) return;
    this.completing ??= this.createDeferred().finally(() => {
      this.completing = undefined;
    });
    await this.completing;
  }

  private async createDeferred(): Promise<void> {
    const providers = await this.load();
    const isReplaced = ({ key }: Provider, index: number) =>
      Injector.rootProviders.has(key) && providers.slice(index + 1).some((provider) => provider.key === key);
    const deferred = providers.filter(
      (provider, index) => !this.list.includes(provider) && !isReplaced(provider, index),
    );
    await Injector.createProvider(deferred);
    this.areComplete = true;
  }

  /**
   * Retries until it succeeds. Without the providers there would be no services at all, and nothing would answer the
   * host.
   */
  private async loadWithRetries(): Promise<readonly Provider[]> {
    try {
      return await this.load();
    } catch (error) {
      logFailure('The services could not be loaded. Retrying', error);
      await new Promise((resolve) => setTimeout(resolve, retryDelay));
      return this.loadWithRetries();
    }
  }

  private async load(): Promise<readonly Provider[]> {
    return (await Promise.all(this.list.map((entry) => (typeof entry === 'function' ? entry() : entry)))).flat();
  }
}
