// Links in the texts about the digital ruble.
import { customLaunchUrl } from '~/morvel_core/http/custom_launch_url';
import { Toast } from '~/ravel_app/toast/toast';
import type { Context } from '~/toolkit/state';

/** Shows the page over the module. */
export async function openLink(context: Context, address: string | undefined): Promise<void> {
  const isOpen = address !== undefined && (await customLaunchUrl(address, 'inApp'));
  if (!isOpen) Toast.of(context).show('Ошибка открытия ссылки');
}
