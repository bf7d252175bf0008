// The HTTP client for requests that both the wallet's gateway and the bank's server can answer. It is the wallet's own
// client, or the bank's if there is none.
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';

/** The injector's key under which the wallet provides its own client. */
export const WalletClient = serviceKey<ApiClient>('ProxyTlsApiClient');

export function walletClient(): ApiClient {
  return Injector.find(WalletClient) ?? Injector.get(ApiClient);
}
