// Installs the certificates of a pending wallet, once the bank has issued them by hand.
import { catchError, type Observable, takeUntil } from 'rxjs';
import { Injector } from '~/ravel_app/injector/injector';
import { CbrPmService } from './cbr_pm_service';
import { getCreatedUcCertificate, isIssued } from './certificates';
import { steps } from './steps';
import { processTlsCertificate } from './tls/tls_certificate';
import { TlsService } from './tls/tls_service';
import { TrustStores } from './trust_stores';
import { noWallet, oneError, processErrors } from './wallet_errors';
import { installCertificate } from './wallet_key';
import { WalletState } from './wallet_state';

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
      const { certificate } = await step(getCreatedUcCertificate(requestGuid, true));
      await step(processTlsCertificate({ certificate }, tlsUserId, tls.getTlsUserPin() ?? null));
    }
    await step(Injector.get(TrustStores).updateCertsAndCrls());
    const key = { ...ids, userId: identity.getUserId() };
    return step(installCertificate(issued, key, identity.getRegisterWalletStatus()));
  }).pipe(takeUntil(identity.replaced), catchError(processErrors));
}
