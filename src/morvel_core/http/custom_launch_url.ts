// Opens a link outside the module.
import { HostPort } from '~/host/host_port';
import { Injector } from '~/ravel_app/injector/injector';
import { logFailure } from '~/toolkit/log_failure';

/**
 * "default" leaves the choice to the phone. "external" asks for an application other than a browser, such as the
 * merchant's. "inApp" shows a web page over the module, in a browser that has no access to the module.
 */
export type LaunchMode = 'default' | 'external' | 'inApp';

/**
 * URL schemes that are never opened. Links come from servers and QR codes, and these schemes would run code or give
 * access to the phone's data.
 */
const blockedSchemes = ['javascript:', 'data:', 'file:', 'content:', 'intent:'];

/** Resolves with whether the link was opened. Never fails. */
export async function customLaunchUrl(address: string, mode: LaunchMode = 'default'): Promise<boolean> {
  try {
    const url = new URL(address);
    if (blockedSchemes.includes(url.protocol)) return false;
    return (await Injector.get(HostPort).call('links', 'open', { url: url.href, mode })) === true;
  } catch (error) {
    logFailure('The link was not opened', error);
    return false;
  }
}
