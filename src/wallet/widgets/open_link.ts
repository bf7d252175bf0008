// Opens links in texts.
import { customLaunchUrl, type LaunchMode } from '~/morvel_core/http/custom_launch_url';
import { originOf } from '~/morvel_core/http/server_address';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { Toast } from '~/ravel_app/toast/toast';
import type { Context } from '~/toolkit/state';
import { hasPage, openPage } from './open_page';

/**
 * The pages that a link may open: the archive, the wallet's page, its restrictions and documents. They only show
 * something.
 */
const pagesOfLinks = /^cbr_pm\/((archive_operations|details)\/[^/]+|restrictions)$|^petition\/[^/]+\/view\/[^/]+$/;

/**
 * Opens an address in a browser over the module, or as `mode` says. A path is taken as one on the bank's server. If it
 * can't be opened, the customer is told.
 */
export async function openOutside(context: Context, address?: string, mode: LaunchMode = 'inApp'): Promise<void> {
  const url = address?.startsWith('/') ? originOf(Injector.get(ApiClient).baseUrl) + address : address;
  const isOpen = url !== undefined && (await customLaunchUrl(url, mode));
  if (!isOpen) tellFailure(context);
}

/**
 * Opens a link from a text. If it leads to one of the module's pages, that page only opens if it just shows something,
 * because others can get links into the texts that customers read. Any other link opens outside the module.
 */
export async function openLink(context: Context, address?: string): Promise<void> {
  if (!address) return;
  const bank = new URL(originOf(Injector.get(ApiClient).baseUrl) || 'https://bank.invalid');
  const url = new URL(address, bank);
  const page = url.pathname.slice(1);
  if (url.hostname !== bank.hostname || !hasPage(page)) await openOutside(context, url.href, 'default');
  else if (pagesOfLinks.test(page)) await openPage(context, page);
  else tellFailure(context);
}

const tellFailure = (context: Context) => Toast.of(context).show('Ошибка открытия ссылки');
