// Long-lived services, made once and found by key from anywhere.
import { Subject } from 'rxjs';
import type { Key, PostConstruct, Provider } from './provider';

export type Registry = Map<Key, unknown>;

export class Injector {
  /** The application's services. */
  static readonly rootProviders: Registry = new Map();
  /** What each route group with services of its own finds before the application's, by the group's path. */
  static readonly childInjectors = new Map<string, Registry>();
  /** Says once that the application's services are all there and have started. */
  static readonly injAwait = new Subject<true>();
  /** The route group whose services are found before the application's; the router sets it. */
  static activeModulePath: string | undefined;

  /** The service under this key; throws when there is none. */
  static get<T>(key: Key<T>): T {
    const service = Injector.find(key);
    if (service === undefined) throw new Error(`No service is registered under ${nameOf(key)}`);
    return service;
  }

  /** What only another group has is found too: its pages are drawn again also while they are covered. */
  static find<T>(key: Key<T>): T | undefined {
    const { activeModulePath = '', childInjectors, rootProviders } = Injector;
    const registries = [childInjectors.get(activeModulePath), rootProviders, ...childInjectors.values()];
    return registries.find((services) => services?.has(key))?.get(key) as T | undefined;
  }

  /** Everything provided with `multi` under this key, in the order of the list. */
  static getAll<T>(key: Key<T>): readonly T[] {
    return (Injector.find(key) ?? []) as readonly T[];
  }

  /**
   * Makes the services one after another, then runs their `postConstruct` steps one after another. The first failure
   * ends it; what was made before stays registered. Of two providers with one key the later counts.
   */
  static async createProvider(providers: readonly Provider[], { needAddToRoot = true } = {}): Promise<Registry> {
    const services: Registry = new Map();
    const steps = new Map<unknown, PostConstruct>();
    for (const provider of providers) {
      const { key, multi } = provider;
      const made = await provider.factory(...(dependencies(provider, services) as never[]));
      if (made === undefined) continue;
      steps.delete(key);
      if (hasPostConstruct(made)) steps.set(multi ? made : key, made);
      const service = multi ? [...listFor(provider, services), made] : made;
      services.set(key, service);
      if (needAddToRoot) Injector.rootProviders.set(key, service);
    }
    for (const service of new Set(steps.values())) {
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
    // Keys only: the services themselves hold what must not be logged.
    const [wanted, present] = [dependsOn, [...services.keys()]].map((keys) => keys.map(nameOf).join(', '));
    throw new Error(`Not found provider ${nameOf(dependency)}  ${nameOf(key)}, [${wanted}] {${present}}`);
  });
}

/**
 * The services gathered under a `multi` key so far. When the provider to be added has dependencies, a service drops out
 * whose class is by now the key of a service of another class.
 */
function listFor({ key, dependsOn }: Provider, services: Registry): unknown[] {
  const list = services.get(key) ?? [];
  if (!Array.isArray(list)) throw new TypeError(`${nameOf(key)} is provided both once and with "multi"`);
  if (dependsOn.length === 0) return list;
  const replaced = list.find((service) => {
    const now = [services.get(service.constructor)].flat()[0] as object | undefined;
    return now && now.constructor !== service.constructor;
  });
  if (replaced) console.info(`Удален multi провайдер: ${replaced.constructor.name}`);
  return list.filter((service) => service !== replaced);
}

function hasPostConstruct(service: unknown): service is PostConstruct {
  return typeof (service as Partial<PostConstruct> | null)?.postConstruct === 'function';
}

/** Lets drawing and events run in between. Unlike a timer it isn't slowed down when repeated or in a hidden view. */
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
