// At the start, lets the bank's client trust the certificates shipped with the app, and nobody else's connections.
import { HostError, type HostPort } from '~/host/host_port';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import type { PostConstruct } from '~/ravel_app/injector/provider';
import { shippedCertificates } from '~/trusted_certificates/shipped_certificates';

export class TrustedCertificates implements PostConstruct {
  constructor(private readonly port: HostPort) {}

  /** Without the files the start goes on: the phone's own authorities may do. */
  async postConstruct(): Promise<void> {
    const client = Injector.find(ApiClient);
    if (!client) return;
    try {
      const known = client.securityContext?.trustedCertificates ?? [];
      client.securityContext = { trustedCertificates: [...known, ...(await shippedCertificates(this.port))] };
    } catch (error) {
      console.warn(`No shipped certificates: ${error instanceof HostError ? error.code : error}`);
    }
  }
}
