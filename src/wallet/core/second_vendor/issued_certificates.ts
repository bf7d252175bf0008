// The second vendor issues a certificate together with all that it takes to trust it.
import { defer, type Observable } from 'rxjs';
import { Injector } from '~/ravel_app/injector/injector';
import type { CreateCertificateNotification, IssueCertResponse } from '~/wallet/core/certificates/certificates';
import { authorityType, TrustStores } from '~/wallet/core/certificates/trust_stores';

type TrustedFile = NonNullable<CreateCertificateNotification['certList']>[number];

/** Fills the SDK's stores. The platform wants no report. */
export function installIssued(
  certificate: Uint8Array<ArrayBuffer>,
  { certList = [], crlList = [] }: CreateCertificateNotification,
): Observable<IssueCertResponse> {
  const toFile = ({ name, content }: TrustedFile, certificateType?: number) => {
    return { name, certificateType, load: () => content };
  };
  const files = [...certList.map((each) => toFile(each, authorityType)), ...crlList.map((each) => toFile(each))];
  return defer(async () => {
    const stores = Injector.get(TrustStores);
    await stores.install(files, { goOn: true });
    await stores.installRemoteCrls();
    return { certificate, walletStatus: '' };
  });
}
