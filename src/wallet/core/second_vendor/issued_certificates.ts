// The second vendor sends a certificate together with the files that the crypto SDK needs to trust it.
import { defer, type Observable } from 'rxjs';
import type { CreateCertificateNotification, IssueCertResponse } from '~/wallet/core/certificates/certificates';
import { authorityType } from '~/wallet/core/certificates/trust_stores';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';

type TrustedFile = NonNullable<CreateCertificateNotification['certList']>[number];

/**
 * Installs the files that the second vendor has sent with the certificate. Doesn't report the certificate, because the
 * second vendor's platform needs no report.
 */
export function installIssued(
  { service }: WalletState,
  certificate: Uint8Array<ArrayBuffer>,
  { certList = [], crlList = [] }: CreateCertificateNotification,
): Observable<IssueCertResponse> {
  const toFile = ({ name, content }: TrustedFile, certificateType?: number) => {
    return { name, certificateType, load: () => content };
  };
  const files = [...certList.map((each) => toFile(each, authorityType)), ...crlList.map((each) => toFile(each))];
  return defer(async () => {
    const { stores } = service;
    await stores.install(files, { continueAfterFailure: true });
    await stores.installRemoteCrls();
    return { certificate, walletStatus: '' };
  });
}
