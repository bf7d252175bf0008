// Events about the customer, the session and the money.
export {};

declare module '~/ravel_app/event/event_service' {
  interface Events {
    /** The bank no longer accepts the session. */
    logout: { readonly '401': true };
    /** `state` is "not_authorized" when the session has ended. Events without a state are ignored. */
    changeServerState: { readonly state?: string };
    /** The bank's server can't be reached: a gateway has answered with status 502 instead. */
    serverStopped: { readonly url: string };
    /**
     * The host has handed over a new login after the customer was absent for long, so another person may have signed in
     * for the same company. Pages and dialogs that ask for a password or a code must close.
     */
    dropSecrets: object;
    /** The current customer may have changed. */
    updateCustomer: { readonly currentCustomerId: string | undefined };
    /** The customer's rights are outdated and should be reloaded. */
    updateRights: object;
    /** The products are outdated and should be reloaded. */
    updateProducts: object;
    /** The products have been reloaded. */
    afterProductsUpdated: object;
    /** A request to read the wallet from the platform again. */
    updateWallet: object;
    /**
     * An attempt to read the wallet has failed. This event isn't sent if the customer has declined to enter the
     * password or if the wallet is closed. If the attempt was made because of an `updateWallet`, `afterUpdateWallet`
     * follows.
     */
    walletNotRead: object;
    /** Follows every `updateWallet`: the wallet has been read, or the attempt to read it has failed. */
    afterUpdateWallet: object;
    /** A push message has arrived that may contain a confirmation code. */
    readCodeInPushData: { readonly tickerText?: unknown; readonly msgHtml?: unknown };
  }
}
