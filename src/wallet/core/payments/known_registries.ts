// What the bank has said last of the customer's transfer registries, and which of them it may have sent.
import { defer, type Observable, tap } from 'rxjs';
import { CustomerCache } from '~/morvel_core/caches/customer_cache';
import { patience } from '~/morvel_core/waiting/ask_again';
import { openThings, settle } from '~/morvel_widgets/outcomes/under_way';
import { Injector } from '~/ravel_app/injector/injector';
import { Known } from '~/toolkit/known';
import type { TransferRegistryDto } from './transfer_registries';

/** Names a registry as what is being changed. */
export const registryName = (paymentId: string) => `registry ${paymentId}`;

/** The ids of those that were sent while nobody knows whether the platform has taken them. */
export const unsureRegistries = () => openThings('registry').map((name) => name.replace(registryName(''), ''));

type Registries = Map<string, { readonly registry: TransferRegistryDto; readonly askedAt: number }>;
const changes = new Known();

/** The current customer's registries. */
function known(): Registries {
  const cache = Injector.get(CustomerCache);
  const registries = (cache.get('registries') ?? new Map()) as Registries;
  cache.set('registries', registries);
  return registries;
}

/** Elements that ask are drawn again when the bank says something new. */
export function knownRegistry(paymentId = ''): TransferRegistryDto | undefined {
  changes.read();
  return known().get(paymentId)?.registry;
}

/** Takes note of what the request's reply says. */
export function noting<T extends TransferRegistryDto | TransferRegistryDto[]>(request: Observable<T>): Observable<T> {
  return defer(() => {
    const [askedAt, registries] = [Date.now(), known()];
    // One that still lies at the bank isn't sent, unless it can have been on its way when the bank was asked.
    const isOver = (state: string, sentAt: unknown) =>
      state !== 'UPLOADED' || askedAt > Number(sentAt) + patience.operation;
    return request.pipe(
      tap((reply) => {
        for (const registry of Array.isArray(reply) ? reply : [reply]) {
          const { paymentId, state } = registry;
          if (paymentId === undefined) continue;
          // A slow reply doesn't take the place of what was asked since.
          if (askedAt < (registries.get(paymentId)?.askedAt ?? 0)) continue;
          registries.set(paymentId, { registry, askedAt });
          settle(registryName(paymentId), ({ sentAt }) => isOver(state, sentAt));
        }
        changes.changed();
      }),
    );
  });
}
