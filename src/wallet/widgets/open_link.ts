// Opens links in texts.
import { customLaunchUrl, type LaunchMode } from '~/morvel_core/http/custom_launch_url';
import { originOf } from '~/morvel_core/http/server_address';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { Toast } from '~/ravel_app/toast/toast';
import type { Context } from '~/toolkit/state';
import { hasPage, openPage } from './open_page';

/**
 * The module's own pages that a link may open. They only show data: an operations archive, the wallet, its restrictions
 * or a document.
 */
const linkablePages = /^cbr_pm\/((archive_operations|details)\/[^/]+|restrictions)$|^petition\/[^/]+\/view\/[^/]+$/;

/**
 * Opens an address in a browser over the module, or as `mode` says. A path without a server opens on the bank's server.
 * If the address can't be opened, a message says so.
 */
export async function openOutside(context: Context, address?: string, mode: LaunchMode = 'inApp'): Promise<void> {
  const url = address?.startsWith('/') ? originOf(Injector.get(ApiClient).baseUrl) + address : address;
  const isOpen = url !== undefined && (await customLaunchUrl(url, mode));
  if (!isOpen) showFailure(context);
}

/**
 * Opens a link from a text that the customer reads. A link without a server, or to the bank's server, opens the
 * module's page with this path if there is one. Only pages that show data can be opened, because other people can get
 * links into such texts. All other links open outside the module.
 */
export async function openLink(context: Context, address?: string): Promise<void> {
  if (!address) return;
  const bank = new URL(originOf(Injector.get(ApiClient).baseUrl) || 'https://bank.invalid');
  const url = new URL(address, bank);
  const page = url.pathname.slice(1);
  if (url.hostname !== bank.hostname || !hasPage(page)) await openOutside(context, url.href, 'default');
  else if (linkablePages.test(page)) await openPage(context, page);
  else showFailure(context);
}

const showFailure = (context: Context) => Toast.of(context).show('Ошибка открытия ссылки');
