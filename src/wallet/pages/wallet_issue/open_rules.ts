// Opens links in texts that the customer reads while opening a wallet.
import { dictionary } from '~/toolkit/dictionary';
import { logNavigationFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import type { Context } from '~/toolkit/state';
import { openOutside } from '~/wallet/widgets/open_link';

/**
 * First warns the customer that the link leads to the central bank's site. Then shows a PDF in the module, and opens
 * any other page in a browser.
 */
export async function openRules(page: Context, address?: string): Promise<void> {
  const navigator = navigatorOf(page);
  if (address && (await navigator.pushNamed('cbr_pm/cbr_warning').catch(logNavigationFailure)) !== true) return;
  if (!address?.endsWith('.pdf')) return openOutside(page, address);
  const document = dictionary({ fileName: 'Договор счета цифрового рубля', url: address });
  await navigator.pushNamed('pdf_view', document).catch(() => openOutside(page, address));
}
