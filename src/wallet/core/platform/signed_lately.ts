// What the customer has signed counts for two minutes, whatever the platform tells: it can lag behind.
import { patience } from '~/morvel_core/waiting/ask_again';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';

/** What each customer has made of a thing, by the name that `underWay` takes. */
export class SignedLately<T> {
  private readonly signed = new WeakMap<WalletState, Map<string, { readonly value: T; readonly until: number }>>();

  keep(wallet: WalletState, thing: string, value: T): void {
    const own = this.signed.get(wallet) ?? new Map();
    this.signed.set(wallet, own.set(thing, { value, until: Date.now() + patience.signature }));
  }

  /** `readAt` says when the platform told what is known otherwise: two minutes after the signature, that counts. */
  find(wallet: WalletState, thing: string, readAt = Date.now()): T | undefined {
    const last = this.signed.get(wallet)?.get(thing);
    return last && readAt < last.until ? last.value : undefined;
  }
}
