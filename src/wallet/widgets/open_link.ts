// Opens the links in texts.
import { customLaunchUrl, type LaunchMode } from '~/morvel_core/http/custom_launch_url';
import { originOf } from '~/morvel_core/http/server_address';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { Toast } from '~/ravel_app/toast/toast';
import type { Context } from '~/toolkit/state';
import { hasPage, openPage } from './open_page';

/** The archive, the wallet's page, its restrictions and documents: they only show something. */
const pagesOfLinks = /^cbr_pm\/((archive_operations|details)\/[^/]+|restrictions)$|^petition\/[^/]+\/view\/[^/]+$/;

/** Shows what is behind the link over the module, unless told otherwise. A path is one on the bank's server. */
export async function openOutside(context: Context, address?: string, mode: LaunchMode = 'inApp'): Promise<void> {
  const url = address?.startsWith('/') ? originOf(Injector.get(ApiClient).baseUrl) + address : address;
  const isOpen = url !== undefined && (await customLaunchUrl(url, mode));
  if (!isOpen) tellFailure(context);
}

/**
 * A link without a server, or to the bank's, opens the module's page of that path, if it is one that only shows
 * something: others can get links into the texts that customers read. All other links lead outside.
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
