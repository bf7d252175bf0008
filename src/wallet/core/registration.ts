// The customer's way onto the digital-currency platform: the registration by the bank, then the wallet's key with its
// certificate. Without both the wallet can't be used on this phone.
import { catchError, map, type Observable, takeUntil, tap } from 'rxjs';
import * as v from 'valibot';
import { Cbrpm } from '~/cbrpm/cbrpm';
import { KeyType } from '~/cbrpm/cbrpm_injector';
import { UserCache } from '~/morvel_core/caches/user_cache';
import { fields, jsonRecord, text } from '~/morvel_core/utils/json_record';
import { Injector } from '~/ravel_app/injector/injector';
import { CbrPmService } from './cbr_pm_service';
import { type CreateCertificateNotification, issueCert, issueUcCert } from './certificates';
import { describeWalletKey } from './registration_subject';
import { isSecondVendor } from './second_vendor/second_vendor';
import { sha1 } from './sha1';
import { steps } from './steps';
import { generateTlsRequest } from './tls/tls_certificate';
import { TlsService } from './tls/tls_service';
import { TrustStores } from './trust_stores';
import { noWallet, oneError, processErrors } from './wallet_errors';
import { statesOfBank, WalletState } from './wallet_state';

const CustomerRegistrationResponse = jsonRecord(
  v.object({
    /** Names the participant of the platform that serves the customer. */
    messageHeader: v.object({ to: text }),
    /** "ACTV", "BLCK", "CLSD", or "PRCS" for a wallet that is being opened. */
    walletStatus: text,
    /** "PENDING" when the certificates are issued by hand, later. */
    productState: text,
    ...fields(text, 'participantStatus participantId walletId snils firstName lastName middleName'),
  }),
);
export type CustomerRegistrationResponse = v.InferOutput<typeof CustomerRegistrationResponse>;

const cacheKey = 'cbdcRegResponse';

export function customerRegistrationRequest(): Observable<CustomerRegistrationResponse> {
  return steps(async (step) => {
    const fingerprint = await step(Injector.get(Cbrpm).userFingerprint(null, KeyType.wallet));
    return step(Injector.get(CbrPmService).post('/issue/register', { fingerprint }));
  }).pipe(
    map((reply) => v.parse(CustomerRegistrationResponse, reply)),
    tap((registration) => Injector.get(UserCache).set(cacheKey, registration)),
  );
}

/** The last one. */
export function lastRegistration(): CustomerRegistrationResponse | undefined {
  return Injector.get(UserCache).get(cacheKey) as CustomerRegistrationResponse | undefined;
}

/**
 * Makes the keys of the wallet and of its TLS connection, and has their certificates issued and installed; gives the digest
 * of the wallet's. The keys from before are destroyed. Gives nothing when the bank issues the certificates by hand: the
 * wallet is pending then.
 */
export function generateCbrpmRequest(password: string | null): Observable<string | undefined> {
  const { identity } = Injector.get(CbrPmService);
  return steps(async (step) => {
    const registration = lastRegistration();
    // Before anything is destroyed.
    if (!registration?.participantId || !registration.walletId) throw noWallet();
    const { participantId, walletId, walletStatus } = registration;
    const handIssue = registration.productState === 'PENDING';
    const { isTlsEnabled } = Injector.get(TlsService);
    const requestGuid = isTlsEnabled ? await step(generateTlsRequest(handIssue)) : null;

    const [cbrPm, wallet, stores] = [Injector.get(Cbrpm), Injector.get(WalletState), Injector.get(TrustStores)];
    const oldUserId = identity.getUserId();
    if (oldUserId) {
      await step(cbrPm.userDestroy(oldUserId));
      wallet.forgetWallet();
      identity.remember({ userId: null, walletId: null, fingerprint: null, participantId: null });
    }
    if (!handIssue) await step(stores.updateCertsAndCrls());
    const userId = oldUserId || crypto.randomUUID();
    await step(cbrPm.userRegister(userId, KeyType.wallet, password));
    identity.remember({ userId });
    const request = await step(cbrPm.userReqCert(userId, KeyType.wallet, await step(describeWalletKey(registration))));
    const fingerprint = await step(cbrPm.userFingerprint(userId, KeyType.wallet));
    const ids = { fingerprint, participantId, walletId };
    const issued = await step(issueUcCert({ ...ids, request, requestGuid, handIssue }));
    if (issued.certificate) return step(installCertificate(issued, ids, walletStatus));

    identity.remember({ ...ids, registerWalletStatus: walletStatus ?? null });
    wallet.updateWalletInfo({ id: walletId, state: 'pending', certificate: true, certRequestGuid: issued.guid });
    return undefined;
  }).pipe(takeUntil(identity.replaced), catchError(processErrors));
}

type WalletIds = { readonly fingerprint: string; readonly participantId: string; readonly walletId: string };

/**
 * Reports the issued certificate, installs it and reads the wallet, which can be used from then on. `registered` is the
 * wallet's status at the registration. Gives the certificate's digest.
 */
export function installCertificate(
  notification: CreateCertificateNotification,
  ids: WalletIds,
  registered: string | undefined,
): Observable<string> {
  return steps(async (step) => {
    const { certificate } = notification;
    if (!certificate) throw oneError('not_issued', 'Сертификат ещё не выпущен');
    const { identity } = Injector.get(CbrPmService);
    await step(Injector.get(TrustStores).updateCertsAndCrls());
    const report = isSecondVendor()
      ? (await step(import('./second_vendor/issued_certificates'))).installIssued(certificate, notification)
      : issueCert(certificate, ids);
    const issued = await step(report);
    await step(Injector.get(Cbrpm).userSetCert(identity.getUserId(), KeyType.wallet, issued.certificate));
    identity.remember(ids);
    // One that was still being opened then has its state only now.
    const state = statesOfBank.get(registered) ?? statesOfBank.get(issued.walletStatus);
    const wallet = Injector.get(WalletState);
    wallet.updateWalletInfo({ id: ids.walletId, state, certificate: true });
    await step(wallet.getWalletInfo());
    return sha1(issued.certificate);
  });
}
