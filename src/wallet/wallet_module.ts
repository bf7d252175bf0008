// The wallet as a module of the application: its services, settings, pages and texts.
import { Cbrpm } from '~/cbrpm/cbrpm';
import { Platform } from '~/host/platform';
import { KeyStore } from '~/keystore/keystore';
import { CookiesHttpClient } from '~/morvel_core/api_client/cookies_http_client';
import { ProductLoader } from '~/morvel_core/product/product_service';
import { WalletStateService } from '~/morvel_core/product/wallet_state_service';
import { WalletClient } from '~/morvel_core/utils/wallet_client';
import type { AppModule } from '~/ravel_app/app/app_module';
import { Config } from '~/ravel_app/config/config';
import {
  accountFormatterSecond,
  phoneFormatter,
  ShownAccount,
  ShownPhone,
} from '~/ravel_app/controls/masks/display_formatters';
import { EventService } from '~/ravel_app/event/event_service';
import { type Provider, provide } from '~/ravel_app/injector/provider';
import { TrustStores } from '~/wallet/core/certificates/trust_stores';
import { ClientAuthService } from '~/wallet/core/payments/client_auth_service';
import { CbrPmService } from '~/wallet/core/platform/cbr_pm_service';
import { WalletIdentity } from '~/wallet/core/wallet/wallet_identity';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { NonTlsApiClient, ProxyTlsApiClient } from './core/tls/proxy_tls_api_client';
import { TlsApiClient } from './core/tls/tls_api_client';
import { TlsService } from './core/tls/tls_service';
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
  provide(WalletClient, (client) => client, { dependsOn: [ProxyTlsApiClient] }),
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
    ShownPhone,
    () =>
      (phone, { maskPhone = true } = {}) =>
        phoneFormatter(phone, maskPhone),
  ),
  provide(ShownAccount, () => accountFormatterSecond),
];

export const walletModule: AppModule = {
  moduleProviders: providers,
  moduleEnvironment: Promise.resolve(environment),
  moduleRouters: routers,
  moduleLocalized: baseTexts,
};
