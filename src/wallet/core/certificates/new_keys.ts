// Keys that the platform may have taken in place of the wallet's: nobody knows what has become of the report of their certificate.
// They stay on the phone, and the wallet's key in use, until the platform has taken one of them.
import { catchError, concatMap, defer, from, lastValueFrom, type Observable, tap, throwError } from 'rxjs';
import * as v from 'valibot';
import { Cbrpm } from '~/cbrpm/cbrpm';
import { KeyType } from '~/cbrpm/cbrpm_injector';
import { fromBase64 } from '~/host/bytes';
import { patience } from '~/morvel_core/waiting/ask_again';
import { Injector } from '~/ravel_app/injector/injector';
import { logFailure } from '~/toolkit/log_failure';
import { speaksOfKey } from '../platform/wallet_errors';
import type { WalletIdentity } from '../wallet/wallet_identity';
import type { WalletState } from '../wallet/wallet_state';

const NewKey = v.object({
  userId: v.string(),
  fingerprint: v.string(),
  participantId: v.string(),
  walletId: v.string(),
  /** In base64; missing once it is installed. */
  certificate: v.optional(v.string()),
  certificateId: v.optional(v.string()),
  /** In milliseconds since 1970. */
  reportedAt: v.number(),
});
export type NewKey = v.InferOutput<typeof NewKey>;

/** The latest comes first. */
const read = (identity: WalletIdentity): NewKey[] => v.parse(v.array(NewKey), JSON.parse(identity.newKeys ?? '[]'));
const write = (identity: WalletIdentity, keys: readonly NewKey[]): void =>
  identity.remember({ newKeys: keys.length > 0 ? JSON.stringify(keys) : null });

/** From before its certificate is reported. */
export function keepNewKey(identity: WalletIdentity, key: NewKey): void {
  write(identity, [key, ...read(identity)]);
}

/** What has become of it is known. */
export function forgetNewKey(identity: WalletIdentity, userId: string): void {
  write(
    identity,
    read(identity).filter((key) => key.userId !== userId),
  );
}

/**
 * For a question that is signed with the wallet's key: where the platform refuses that, the next of the new ones is asked with.
 * The one that it takes is the wallet's from then on, and the others go.
 */
export function withAnyKey<T>(question: Observable<T>, identity: WalletIdentity, isRefused = false): Observable<T> {
  return defer(() => {
    const userId = identity.getUserId();
    return question.pipe(
      tap(() => {
        // The report of a new key can still arrive.
        const isOver = ({ reportedAt }: NewKey) => isRefused || Date.now() > reportedAt + patience.operation;
        const keys = read(identity);
        write(
          identity,
          keys.filter((key) => !isOver(key)),
        );
        for (const key of keys.filter(isOver)) destroyKey(key.userId);
      }),
      catchError((failure) => {
        if (!speaksOfKey(failure)) throw failure;
        return from(useNext(userId, identity)).pipe(
          concatMap((isThere) => (isThere ? withAnyKey(question, identity, true) : throwError(() => failure))),
        );
      }),
    );
  });
}

/** For a customer whose first key was reported when the module ended: it is in use from now on, as far as the bank knows the wallet. */
export async function useFirstKey(identity: WalletIdentity, wallet: WalletState): Promise<void> {
  const [key] = read(identity);
  if (!key || identity.getUserId() || !(await useNext('', identity))) return;
  wallet.updateWalletInfo({ id: key.walletId, certificate: true });
  await lastValueFrom(wallet.getDbWalletState(), { defaultValue: undefined });
}

/** The change of a key that is under way. */
let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Takes the next of the new keys into use in place of this one, which the platform doesn't take. Several questions can be refused
 * at once: only the first changes the key. Tells whether there is another key by now.
 */
function useNext(userId: string, identity: WalletIdentity): Promise<boolean> {
  const change = lastChange.then(async () => {
    if (identity.getUserId() !== userId) return true;
    const [next, ...others] = read(identity);
    if (!next) return false;
    const { certificate, certificateId, reportedAt: _, ...key } = next;
    if (certificate) await Injector.get(Cbrpm).userSetCert(key.userId, KeyType.wallet, fromBase64(certificate));
    identity.remember(key);
    identity.currentCertUcId = certificateId;
    write(identity, others);
    if (userId) destroyKey(userId);
    return true;
  });
  lastChange = change.catch(() => {});
  return change;
}

/** One that can't be destroyed is of no use to anybody either. */
export async function destroyKey(userId: string): Promise<void> {
  await Injector.get(Cbrpm)
    .userDestroy(userId)
    .catch((error) => logFailure('Ошибка userDestroy', error));
}
