// What a notification's message says, and where its links lead.
import { customLaunchUrl } from '~/morvel_core/http/custom_launch_url';
import { originOf } from '~/morvel_core/http/server_address';
import { toLink } from '~/morvel_core/utils/text_utils';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import type { Context } from '~/toolkit/state';
import { leadsSomewhere } from '~/wallet/pages/cbr_pm_details/link_list';
import { openPage } from '~/wallet/widgets/open_page';

/** The message as HTML. Its lines are broken by tags, by new lines or by both: each break stands once. */
export function normalizeMessage(message = ''): string {
  return toLink(message.replace(/\s*<\s?\/?\s?br\s?\/?\s?>\s*/g, '<br/>').replace(/\s*\n\s*/g, '<br/>'));
}

/** A link without a server, or to the bank's, opens the module's page of that path. All others lead outside. */
export function openLink(context: Context, address: string): void {
  const bank = new URL(originOf(Injector.get(ApiClient).baseUrl) || 'https://bank.invalid');
  const url = new URL(address, bank);
  const page = url.pathname.slice(1);
  if (url.hostname === bank.hostname && leadsSomewhere(page)) {
    openPage(context, page);
  } else {
    customLaunchUrl(url.href);
  }
}
