// Who gives the crypto SDK the passwords of its key containers: one authorizer for each type of key.

/** The wallet signs and decrypts with one key, and shows the other's certificate to the bank's gateway. */
export const KeyType = { wallet: 1, tls: 2 } as const;
export type KeyType = (typeof KeyType)[keyof typeof KeyType];

export interface CbrpmAuthorizer {
  /** Whether the SDK has been given this user's password, so that the call which lacked it can be repeated. */
  requestPassword(userId: string): Promise<boolean>;
}

export class CbrpmInjector {
  private static readonly authorizers = new Map<KeyType, WeakRef<CbrpmAuthorizer>>();

  /** Replaces the last authorizer of this key type. Whoever registers one keeps it alive: here it is held weakly. */
  static register(authorizer: CbrpmAuthorizer, keyType: KeyType): void {
    CbrpmInjector.authorizers.set(keyType, new WeakRef(authorizer));
  }

  static get(keyType: KeyType): CbrpmAuthorizer | undefined {
    return CbrpmInjector.authorizers.get(keyType)?.deref();
  }
}
