// Describes a service for the injector: its key, how it is created, and the services that it depends on.
import type { AbstractClass } from '~/toolkit/mixin';

/**
 * The key of a service: its class, an abstract class that serves as its interface, or a `ServiceKey` if it has no
 * class.
 */
export type Key<T = unknown> = AbstractClass<T> | ServiceKey<T>;

declare const service: unique symbol;
/** A string that carries the type of its service. */
export type ServiceKey<T = unknown> = string & { readonly [service]: T };

/**
 * Makes a key for a service that has no class. Export the key beside the service's type:
 * `export const WalletPetition = serviceKey<PetitionService>('WalletPetition')`
 */
export const serviceKey = <T>(name: string) => name as ServiceKey<T>;

export type Provider = {
  readonly key: Key;
  readonly factory: (...dependencies: never[]) => unknown;
  readonly dependsOn: readonly Key[];
  /** Whether services with this key are collected in a list, which `Injector.getAll` returns. */
  readonly multi: boolean;
};

/**
 * For services that use other services while they start. `postConstruct` is called once, after all services of the same
 * provider list have been created.
 */
export interface PostConstruct {
  postConstruct(): unknown;
}

type Instances<D extends readonly Key[]> = { [I in keyof D]: D[I] extends Key<infer T> ? T : never };

/**
 * Makes one entry of a provider list. The factory gets the services named in `dependsOn`, which must come earlier in
 * the list. If the factory returns undefined, no service is registered. To find a service under a second key too,
 * provide it again: `provide(ApiClient, (client) => client, { dependsOn: [HttpBankService] })`.
 */
export function provide<T, const D extends readonly Key[] = []>(
  key: Key<T>,
  factory: (...dependencies: Instances<D>) => NoInfer<T> | undefined | Promise<NoInfer<T> | undefined>,
  { dependsOn, multi = false }: { dependsOn?: D; multi?: boolean } = {},
): Provider {
  return { key, factory, dependsOn: dependsOn ?? [], multi };
}
