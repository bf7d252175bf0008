// Creates services once and finds them by key from anywhere.
import { Subject } from 'rxjs';
import type { Key, PostConstruct, Provider } from './provider';

export type Registry = Map<Key, unknown>;

export class Injector {
  /** The application's services. */
  static readonly rootProviders: Registry = new Map();
  /** Services of route groups, by the group's path. Each entry includes the services of the groups around it. */
  static readonly childInjectors = new Map<string, Registry>();
  /** Emits once, when the application's services have started. Deferred services may still be missing then. */
  static readonly injAwait = new Subject<true>();
  /** Path of the top page's route group. The services of this group take precedence over the application's. */
  static activeModulePath: string | undefined;

  /** Returns the service with this key. Throws if there is none. */
  static get<T>(key: Key<T>): T {
    const service = Injector.find(key);
    if (service === undefined) throw new Error(`No service is registered under ${nameOf(key)}`);
    return service;
  }

  /**
   * Returns the service with this key, if there is one. Searches the active route group, then the application, then all
   * other groups, because a covered page is still rendered and needs the services of its own group.
   */
  static find<T>(key: Key<T>): T | undefined {
    const { activeModulePath = '', childInjectors, rootProviders } = Injector;
    const registries = [childInjectors.get(activeModulePath), rootProviders, ...childInjectors.values()];
    return registries.find((services) => services?.has(key))?.get(key) as T | undefined;
  }

  /** Returns all services that were provided with `multi` under this key, in the order of the provider list. */
  static getAll<T>(key: Key<T>): readonly T[] {
    return (Injector.find(key) ?? []) as readonly T[];
  }

  /**
   * Creates all services in the order of the list, and then calls their `postConstruct` methods in the same order.
   * Stops at the first failure, but services that already exist stay registered. If several providers have the same
   * key, the last one is used.
   */
  static async createProvider(providers: readonly Provider[], { needAddToRoot = true } = {}): Promise<Registry> {
    const services: Registry = new Map();
    const servicesToStart = new Map<unknown, PostConstruct>();
    for (const provider of providers) {
      const { key, multi } = provider;
      const created = await provider.factory(...(dependencies(provider, services) as never[]));
      if (created === undefined) continue;
      servicesToStart.delete(key);
      if (hasPostConstruct(created)) servicesToStart.set(multi ? created : key, created);
      const service = multi ? [...listFor(provider, services), created] : created;
      services.set(key, service);
      if (needAddToRoot) Injector.rootProviders.set(key, service);
    }
    for (const service of new Set(servicesToStart.values())) {
      await nextTask();
      await service.postConstruct();
    }
    return services;
  }
}

const nameOf = (key: Key) => (typeof key === 'string' ? `"${key}"` : key.name);

function dependencies({ key, dependsOn }: Provider, services: Registry): unknown[] {
  return dependsOn.map((dependency) => {
    if (services.has(dependency)) return services.get(dependency);
    // Name only the keys: the services hold data that must not be logged.
    const [wanted, present] = [dependsOn, [...services.keys()]].map((keys) => keys.map(nameOf).join(', '));
    throw new Error(`Not found provider ${nameOf(dependency)}  ${nameOf(key)}, [${wanted}] {${present}}`);
  });
}

/**
 * A provider with `multi` adds a service to a list. Returns the services that are already in this list.
 *
 * A provider with dependencies usually adds a service that can also be found under its own class. If another service
 * has taken its place there, the old one is left out of the list: a `Loader` is left out if the key `Loader` now finds
 * a `BetterLoader`.
 */
function listFor({ key, dependsOn }: Provider, services: Registry): unknown[] {
  const list = services.get(key) ?? [];
  if (!Array.isArray(list)) throw new TypeError(`${nameOf(key)} is provided both once and with "multi"`);
  if (dependsOn.length === 0) return list;
  const replaced = list.find((service) => {
    const registered = [services.get(service.constructor)].flat()[0] as object | undefined;
    return registered && registered.constructor !== service.constructor;
  });
  if (replaced) console.info(`Удален multi провайдер: ${replaced.constructor.name}`);
  return list.filter((service) => service !== replaced);
}

function hasPostConstruct(service: unknown): service is PostConstruct {
  return typeof (service as Partial<PostConstruct> | null)?.postConstruct === 'function';
}

/**
 * Waits for the next task, so that rendering and events can happen in between. Uses a message and not a timer, because
 * browsers slow down timers that are repeated or run in a hidden web view.
 */
function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
}
