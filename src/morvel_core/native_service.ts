// What the module says to the host app on "wallet_channel", and the way back to it.
import { Injector } from '~/ravel_app/injector/injector';
import { navigatorOf } from '~/toolkit/navigator';
import type { Context } from '~/toolkit/state';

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

/** What a page's own way back does: the same as the phone's button, which leaves the module from its only page. */
export async function goBack(context: Context): Promise<void> {
  if (!(await navigatorOf(context).maybePop())) Injector.find(NativeService)?.popToNative();
}
