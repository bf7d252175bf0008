// The wallet's key on this phone. A new one takes the place of the one before only once it has its certificate: until
// then the wallet can be used as it was.

import { AsyncSubject, catchError, type Observable } from 'rxjs';
import { Cbrpm, type CertificateRequest } from '~/cbrpm/cbrpm';
import { KeyType } from '~/cbrpm/cbrpm_injector';
import { toBase64 } from '~/host/bytes';
import { NobodyKnows } from '~/morvel_core/api_client/failures';
import type { OnSending } from '~/morvel_core/waiting/ask_again';
import { Injector } from '~/ravel_app/injector/injector';
import { steps } from '~/wallet/core/platform/steps';
import { isSecondVendor } from '~/wallet/core/second_vendor/second_vendor';
import { statesOfBank, type WalletState } from '~/wallet/core/wallet/wallet_state';
import type { WalletIdentity } from '../wallet/wallet_identity';
import {
  type CreateCertificateNotification,
  type IssuedCertificate,
  issueCert,
  issueUcCert,
  type OwnServices,
} from './certificates';
import { destroyKey, forgetNewKey, keepNewKey } from './new_keys';
import { sha1 } from './sha1';

/** Held by this user of the crypto SDK, for this wallet. */
type WalletKey = {
  readonly userId: string;
  readonly fingerprint: string;
  readonly participantId: string;
  readonly walletId: string;
};

type Order = Pick<WalletKey, 'participantId' | 'walletId'> & {
  /** What the certificate is to say. */
  readonly description: Observable<CertificateRequest>;
  readonly password: string | null;
  /** The guid of the TLS certificate's request, when both are issued by hand. */
  readonly requestGuid: string | null;
  /** The certificate comes later: the request's guid is enough. */
  readonly handIssue: boolean;
};

/** Makes a key and orders its certificate. A key that gets none is destroyed. */
export function orderKey(
  order: Order,
  own: OwnServices,
): Observable<{ key: WalletKey; issued: CreateCertificateNotification }> {
  const { description, password, ...certificate } = order;
  const { participantId, walletId } = order;
  return steps(async (step) => {
    const cbrPm = Injector.get(Cbrpm);
    const userId = crypto.randomUUID();
    try {
      await step(cbrPm.userRegister(userId, KeyType.wallet, password));
      const request = await step(cbrPm.userReqCert(userId, KeyType.wallet, await step(description)));
      const fingerprint = await step(cbrPm.userFingerprint(userId, KeyType.wallet));
      const issued = await step(issueUcCert({ ...certificate, fingerprint, request }, own));
      return { key: { userId, fingerprint, participantId, walletId }, issued };
    } catch (error) {
      await destroyKey(userId);
      throw error;
    }
  });
}

/**
 * Reports the issued certificate, installs it and reads the wallet, which is used with this key from then on.
 * `registered` is the wallet's status at the registration. Gives the certificate's digest. While nobody knows whether
 * the platform has taken the new key, both stay on the phone, and the wallet's in use. Once begun it goes on to its
 * end, whoever stops listening.
 */
export function installCertificate(
  notification: IssuedCertificate,
  key: WalletKey,
  registered: string | undefined,
  onSending: OnSending,
  own: OwnServices,
): Observable<string> {
  const { wallet } = own;
  const { identity } = own.service;
  const { userId, ...ids } = key;
  // One that was issued by hand is in use while it waits for its certificate, and goes on waiting where this fails.
  const hasWaited = userId === identity.getUserId();
  const drop = async () => {
    if (userId === identity.getUserId()) return;
    forgetNewKey(identity, userId);
    await destroyKey(userId);
  };
  const installation = steps(async (step) => {
    const { certificate } = notification;
    const { newCertUcId: certificateId } = identity;
    if (!hasWaited) {
      keepNewKey(identity, { ...key, certificate: toBase64(certificate), certificateId, reportedAt: Date.now() });
    }
    const report = isSecondVendor()
      ? (await step(import('~/wallet/core/second_vendor/issued_certificates'))).installIssued(certificate, notification)
      : issueCert(certificate, ids, onSending, own);
    const issued = await step(
      report.pipe(
        catchError(async (failure) => {
          if (!(failure instanceof NobodyKnows)) await drop();
          throw failure;
        }),
      ),
    );
    try {
      await step(Injector.get(Cbrpm).userSetCert(userId, KeyType.wallet, issued.certificate));
    } catch (failure) {
      await drop();
      // The platform doesn't take the key from before any more.
      if (!hasWaited) wallet.changeWallet({ certificate: false });
      throw failure;
    }
    takeKey(key, identity, wallet);
    forgetNewKey(identity, userId);
    // One that was still being opened then has its state only now.
    const state = statesOfBank.get(registered) ?? statesOfBank.get(issued.walletStatus);
    wallet.updateWalletInfo({ id: ids.walletId, state, certificate: true });
    if (!issued.repeat) onSending({ key: 'installed' });
    const [read] = await step(wallet.getWalletInfo());
    if (issued.repeat && !read) {
      if (hasWaited) {
        issued.repeat();
        wallet.changeWallet({ state: 'pending' });
      } else wallet.changeWallet({ certificate: false });
      throw new NobodyKnows();
    }
    return sha1(issued.certificate);
  });
  const result = new AsyncSubject<string>();
  installation.subscribe(result);
  return result;
}

/** From now on this key is the wallet's. The one from before is destroyed. */
export function takeKey({ userId, ...ids }: WalletKey, identity: WalletIdentity, wallet: WalletState): void {
  const oldUserId = identity.getUserId();
  if (identity.getWalledId() !== ids.walletId) wallet.forgetWallet();
  identity.remember({ userId, ...ids });
  if (oldUserId && oldUserId !== userId) destroyKey(oldUserId);
}
