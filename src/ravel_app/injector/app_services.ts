// Creates the application's services, some of them later than the others.
import { logFailure } from '~/toolkit/log_failure';
import { Injector } from './injector';
import type { Provider } from './provider';

/**
 * Loads the providers of deferred services, whose code is large. The provider list contains this function in place of
 * the providers. Deferred services are created when a page that needs them is first opened, or already at the start
 * (see `AppServices.start`). Their providers must not use `dependsOn` or `multi`, and their factories get other
 * services from `Injector`.
 */
export type DeferredProviders = () => Promise<readonly Provider[]>;

/**
 * If several providers have the same key, the last one in the list is used. It also replaces a deferred provider that
 * is before it in the list.
 */
export type ProviderList = readonly (Provider | DeferredProviders)[];

/** Milliseconds to wait before the deferred providers are loaded again after a failure. */
const retryDelay = 2500;

export class AppServices {
  /**
   * Whether the deferred services have been created, or are being created together with the other services at the
   * start.
   */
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

  /** Creates the deferred services if they weren't created at the start. Can be called again after a failure. */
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
   * Retries until all providers are loaded. Otherwise, after a single failure, the application would have no services
   * at all, and nothing would answer the host.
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
