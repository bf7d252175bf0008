// The client for what the wallet's gateway serves as well: the wallet's own, or the bank's while there is none.
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';

/** The wallet provides its own client under this key. */
export const WalletClient = serviceKey<ApiClient>('ProxyTlsApiClient');

export function walletClient(): ApiClient {
  return Injector.find(WalletClient) ?? Injector.get(ApiClient);
}
