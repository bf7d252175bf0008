// The registry of authorizers, which give the crypto SDK the passwords of its key containers. Each key type has its own
// authorizer.

/** `wallet` is the key that signs and decrypts. `tls` is the key of the client certificate for the bank's gateway. */
export const KeyType = { wallet: 1, tls: 2 } as const;
export type KeyType = (typeof KeyType)[keyof typeof KeyType];

export interface CbrpmAuthorizer {
  /** Resolves with true once the SDK has this user's password. The call that needed the password is then repeated. */
  requestPassword(userId: string): Promise<boolean>;
}

export class CbrpmInjector {
  private static readonly authorizers = new Map<KeyType, WeakRef<CbrpmAuthorizer>>();

  /**
   * Replaces the authorizer of this key type. The caller must keep a reference to the authorizer, because only a weak
   * reference is stored here.
   */
  static register(authorizer: CbrpmAuthorizer, keyType: KeyType): void {
    CbrpmInjector.authorizers.set(keyType, new WeakRef(authorizer));
  }

  static get(keyType: KeyType): CbrpmAuthorizer | undefined {
    return CbrpmInjector.authorizers.get(keyType)?.deref();
  }
}
