// The certificates that come with the host are passed to the HTTP client as PEM, even if their files are in DER form.
import { X509Certificate } from 'node:crypto';
import { afterEach, expect, test, vi } from 'vitest';
import { toBase64 } from '~/host/bytes';
import { HostPort } from '~/host/host_port';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { memoryHost } from '~standin/host/memory_host';
import { createAuthority } from '~standin/sdk/authority';
import { TrustedCertificates } from './trusted_certificates';

afterEach(() => Injector.rootProviders.clear());

test('the HTTP client also trusts the certificates from the host, and works without them if they cannot be read', async () => {
  const { host, tolmoHost } = memoryHost();
  const client = { securityContext: { trustedCertificates: ['known'] } };
  Injector.rootProviders.set(ApiClient, client);
  const service = new TrustedCertificates(new HostPort(tolmoHost));

  const { root } = await createAuthority();
  const pem = new X509Certificate(root).toString();
  host.on('trusted_certificates', () => [toBase64(new TextEncoder().encode(pem)), toBase64(root)]);
  await service.postConstruct();
  const [known, first, second = ''] = client.securityContext.trustedCertificates;
  expect([known, first]).toEqual(['known', pem]);
  expect(new X509Certificate(second).raw).toEqual(Buffer.from(root));

  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  host.on('trusted_certificates', () => Promise.reject(new Error('no such folder')));
  await service.postConstruct();
  expect(client.securityContext.trustedCertificates).toHaveLength(3);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});
