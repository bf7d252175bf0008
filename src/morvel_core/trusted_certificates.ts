// At the start, makes the bank's HTTP client trust the certificates that are shipped with the app. The client passes
// them to the host with each request, so that the rest of the app doesn't have to trust them.
import { HostError, type HostPort } from '~/host/host_port';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import type { PostConstruct } from '~/ravel_app/injector/provider';
import { shippedCertificates } from '~/trusted_certificates/shipped_certificates';

export class TrustedCertificates implements PostConstruct {
  constructor(private readonly port: HostPort) {}

  /**
   * If the certificates can't be read, the start continues without them: the authorities that the phone trusts may be
   * enough.
   */
  async postConstruct(): Promise<void> {
    const client = Injector.find(ApiClient);
    if (!client) return;
    try {
      const known = client.securityContext?.trustedCertificates ?? [];
      client.securityContext = { trustedCertificates: [...known, ...(await shippedCertificates(this.port))] };
    } catch (error) {
      console.warn(`The app's certificates could not be read: ${error instanceof HostError ? error.code : error}`);
    }
  }
}
