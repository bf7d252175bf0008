// What the module says to the host app on "wallet_channel", and the way back to it.

export abstract class NativeService {
  /** Tells the host. Its failure changes nothing for the module; a call on a channel that doesn't exist isn't sent. */
  abstract callMethod(
    methodName: string,
    args?: { readonly [name: string]: unknown },
    channelName?: string,
  ): Promise<unknown>;

  /** Closes all pages and hands the customer back to the host's own screens. */
  abstract popToNative(): void;
}
