// The number of the wallet's account on the clipboard.
import type { L10n } from '~/ravel_app/localization/l10n';
import { Toast } from '~/ravel_app/toast/toast';
import type { Mixed } from '~/toolkit/mixin';
import type { Context } from '~/toolkit/state';

/** Call it from a tap. Tells the customer when the number is there. */
export function copyAccount(page: Context & Mixed<typeof L10n>, account: string): void {
  if (copyText(account)) Toast.of(page).show(page.l10n('wallet_details.copied'));
}

/** `navigator.clipboard` can be missing in a web view, or refuse. */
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
