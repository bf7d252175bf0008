// Installs the certificates of a pending wallet, once the bank has issued them by hand.
import { catchError, type Observable } from 'rxjs';
import { Injector } from '~/ravel_app/injector/injector';
import { CbrPmService } from '~/wallet/core/platform/cbr_pm_service';
import { steps } from '~/wallet/core/platform/steps';
import { noWallet, oneError, processErrors } from '~/wallet/core/platform/wallet_errors';
import { processTlsCertificate } from '~/wallet/core/tls/tls_certificate';
import { TlsService } from '~/wallet/core/tls/tls_service';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { getCreatedUcCertificate, isIssued } from './certificates';
import { TrustStores } from './trust_stores';
import { installCertificate } from './wallet_key';

/** Gives the digest of the wallet's certificate. Can be tried again: what isn't issued yet changes nothing. */
export function installHandIssuedCertificates(): Observable<string> {
  const { identity } = Injector.get(CbrPmService);
  return steps(async (step) => {
    const { ids } = identity;
    const requestGuid = Injector.get(WalletState).getLastWalletState()?.certRequestGuid;
    if (!ids || requestGuid === undefined) throw noWallet();
    const issued = await step(getCreatedUcCertificate(requestGuid));
    if (!isIssued(issued)) throw oneError('not_issued', 'Сертификат ещё не выпущен');
    const tls = Injector.get(TlsService);
    const tlsUserId = tls.getTlsUserId();
    // One that came at once is in use already.
    if (tls.isTlsEnabled && !tls.isTlsConnected && tlsUserId !== undefined) {
      const { certificate } = await step(getCreatedUcCertificate(requestGuid, { isTls: true }));
      await step(processTlsCertificate({ certificate }, tlsUserId, tls.getTlsUserPin() ?? null));
    }
    await step(Injector.get(TrustStores).updateCertsAndCrls());
    const key = { ...ids, userId: identity.getUserId() };
    return step(installCertificate(issued, key, identity.getRegisterWalletStatus()));
  }).pipe(catchError(processErrors));
}
