// The wallet as a module of the application: its services, settings, pages and texts.
import { Cbrpm } from '~/cbrpm/cbrpm';
import { Platform } from '~/host/platform';
import { KeyStore } from '~/keystore/keystore';
import { CookiesHttpClient } from '~/morvel_core/api_client/cookies_http_client';
import { ProductLoader } from '~/morvel_core/product/product_service';
import { WalletStateService } from '~/morvel_core/product/wallet_state_service';
import type { AppModule } from '~/ravel_app/app/app_module';
import { Config } from '~/ravel_app/config/config';
import { accountFormatterSecond, phoneFormatter } from '~/ravel_app/controls/masks/display_formatters';
import { EventService } from '~/ravel_app/event/event_service';
import { type Provider, provide } from '~/ravel_app/injector/provider';
import { CbrPmService } from './core/cbr_pm_service';
import { ClientAuthService } from './core/client_auth_service';
import { NonTlsApiClient, ProxyTlsApiClient } from './core/tls/proxy_tls_api_client';
import { TlsApiClient } from './core/tls/tls_api_client';
import { TlsService } from './core/tls/tls_service';
import { TrustStores } from './core/trust_stores';
import { WalletIdentity } from './core/wallet_identity';
import { WalletState } from './core/wallet_state';
import { environment } from './environment';
import { routers } from './routers';
import { baseTexts } from './texts/base';

const providers: readonly Provider[] = [
  provide(WalletIdentity, (platform) => new WalletIdentity(platform), { dependsOn: [Platform] }),
  provide(TlsService, (platform, keyStore, cbrPm, config) => new TlsService(platform, keyStore, cbrPm, config), {
    dependsOn: [Platform, KeyStore, Cbrpm, Config],
  }),
  provide(TlsApiClient, (cbrPm, tls, identity) => new TlsApiClient(cbrPm, tls, identity), {
    dependsOn: [Cbrpm, TlsService, WalletIdentity],
  }),
  provide(NonTlsApiClient, (config) => new NonTlsApiClient(config), { dependsOn: [Config] }),
  provide(
    ProxyTlsApiClient,
    (client, tlsClient, nonTlsClient, tls, config) =>
      new ProxyTlsApiClient(client, tlsClient, nonTlsClient, tls, config),
    { dependsOn: [CookiesHttpClient, TlsApiClient, NonTlsApiClient, TlsService, Config] },
  ),
  provide('ProxyTlsApiClient', (client) => client, { dependsOn: [ProxyTlsApiClient] }),
  provide(TrustStores, (platform, cbrPm, config, client) => new TrustStores(platform, cbrPm, config, client), {
    dependsOn: [Platform, Cbrpm, Config, ProxyTlsApiClient],
  }),
  provide(
    CbrPmService,
    (cbrPm, client, stores, config, identity) => new CbrPmService(cbrPm, client, stores, config, identity),
    { dependsOn: [Cbrpm, ProxyTlsApiClient, TrustStores, Config, WalletIdentity] },
  ),
  provide(WalletState, (platform, service, stores, events) => new WalletState(platform, service, stores, events), {
    dependsOn: [Platform, CbrPmService, TrustStores, EventService],
  }),
  provide(WalletStateService, (state) => state, { dependsOn: [WalletState] }),
  provide(ProductLoader, (state) => state, { dependsOn: [WalletState], multi: true }),
  provide(ClientAuthService, (service) => new ClientAuthService(service), { dependsOn: [CbrPmService] }),
  provide(
    'phoneNumber',
    () =>
      (phone?: string, { maskPhone = true } = {}) =>
        phoneFormatter(phone, maskPhone),
  ),
  provide('accountNumber', () => accountFormatterSecond),
];

export const walletModule: AppModule = {
  moduleProviders: providers,
  moduleEnvironment: Promise.resolve(environment),
  moduleRouters: routers,
  moduleLocalized: baseTexts,
};
