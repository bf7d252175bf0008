// The shell's services, in the order in which they are created and started.
import { Cbrpm } from '~/cbrpm/cbrpm';
import type { Device } from '~/host/device';
import type { HostPort } from '~/host/host_port';
import { KeyStore } from '~/keystore/keystore';
import { HttpAuth, HttpAuthService } from '~/morvel_core/api_client/http_auth';
import { HttpBankService } from '~/morvel_core/api_client/interceptor_bank_client';
import { CustomerCache } from '~/morvel_core/caches/customer_cache';
import { UserCache } from '~/morvel_core/caches/user_cache';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { CustomerService } from '~/morvel_core/customers/customer_service';
import { HostHttp } from '~/morvel_core/http/host_http';
import { NativeService } from '~/morvel_core/native_service';
import { ProductService } from '~/morvel_core/product/product_service';
import { SessionService } from '~/morvel_core/session/session_service';
import { TrustedCertificates } from '~/morvel_core/trusted_certificates';
import { Config } from '~/ravel_app/config/config';
import { accountFormatter, MaskedAccount } from '~/ravel_app/controls/masks/display_formatters';
import { EventService } from '~/ravel_app/event/event_service';
import { ApiClient } from '~/ravel_app/http/api_client';
import type { ProviderList } from '~/ravel_app/injector/app_services';
import { provide } from '~/ravel_app/injector/provider';
import { TolmoNativeService } from './native/tolmo_native_service';

export function providers(port: HostPort, device: Device): ProviderList {
  return [
    provide(NativeService, () => new TolmoNativeService(port, device)),
    provide(KeyStore, () => KeyStore.getInstance(port)),
    provide(Config, () => new Config()),
    provide(MaskedAccount, () => accountFormatter),
    provide(EventService, () => new EventService()),
    provide(HostHttp, () => new HostHttp(port)),
    provide(Cbrpm, () => new Cbrpm(port)),
    provide(SessionService, () => new SessionService()),
    provide(HttpBankService, () => new HttpBankService()),
    provide(ApiClient, (client) => client, { dependsOn: [HttpBankService] }),
    provide(TrustedCertificates, () => new TrustedCertificates(port)),
    provide(CustomerCache, () => new CustomerCache()),
    provide(UserCache, () => new UserCache()),
    provide(ProductService, (cache, events, sessions) => new ProductService(cache, events, sessions), {
      dependsOn: [CustomerCache, EventService, SessionService],
    }),
    provide(
      CustomerService,
      (cache, events, config, sessions) => new CustomerService(cache, events, config, sessions),
      {
        dependsOn: [UserCache, EventService, Config, SessionService],
      },
    ),
    provide(HttpAuth, () => new HttpAuthService()),
    provide(CheckExpiresSessionService, () => new CheckExpiresSessionService()),
    async () => (await import('./deferred_services')).deferredServices,
  ];
}
