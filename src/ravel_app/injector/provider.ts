// What the injector is told of a service: its key, how it is made, and which services must exist before it.
import type { AbstractClass } from '~/toolkit/mixin';

/** A class, also an abstract one that stands for an interface, or a key for a service without a class of its own. */
export type Key<T = unknown> = AbstractClass<T> | ServiceKey<T>;

declare const service: unique symbol;
/** A text that knows the type of its service. */
export type ServiceKey<T = unknown> = string & { readonly [service]: T };

/** `export const WalletPetition = serviceKey<PetitionService>('WalletPetition')`, beside the service's type. */
export const serviceKey = <T>(name: string) => name as ServiceKey<T>;

export type Provider = {
  readonly key: Key;
  readonly factory: (...dependencies: never[]) => unknown;
  readonly dependsOn: readonly Key[];
  /** The key gathers a list of instances, read with `Injector.getAll`. */
  readonly multi: boolean;
};

/** A service with this method has it called once, when all services of its list exist; there it finds the others. */
export interface PostConstruct {
  postConstruct(): unknown;
}

type Instances<D extends readonly Key[]> = { [I in keyof D]: D[I] extends Key<infer T> ? T : never };

/**
 * One entry of a provider list. The factory gets the services named in `dependsOn`, which stand earlier in the list;
 * one that gives `undefined` registers nothing. To be found under a second key, a service is provided again:
 * `provide(ApiClient, (client) => client, { dependsOn: [HttpBankService] })`.
 */
export function provide<T, const D extends readonly Key[] = []>(
  key: Key<T>,
  factory: (...dependencies: Instances<D>) => NoInfer<T> | undefined | Promise<NoInfer<T> | undefined>,
  { dependsOn, multi = false }: { dependsOn?: D; multi?: boolean } = {},
): Provider {
  return { key, factory, dependsOn: dependsOn ?? [], multi };
}
