// Copies the number of the wallet's account to the clipboard.
import type { L10n } from '~/ravel_app/localization/l10n';
import { Toast } from '~/ravel_app/toast/toast';
import type { Mixed } from '~/toolkit/mixin';
import type { Context } from '~/toolkit/state';

/**
 * Copies the number and shows a message. Call this directly in the handler of a tap, because the browser can block a
 * later copy.
 */
export function copyAccount(page: Context & Mixed<typeof L10n>, account: string): void {
  if (copyText(account)) Toast.of(page).show(page.l10n('wallet_details.copied'));
}

/** Doesn't use `navigator.clipboard`, because that can be missing or blocked in a web view. */
function copyText(text: string): boolean {
  const write = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/plain', text);
    event.preventDefault();
  };
  document.addEventListener('copy', write);
  try {
    return document.execCommand('copy');
  } finally {
    document.removeEventListener('copy', write);
  }
}
