// Keys that the platform may have taken in place of the wallet's: nobody knows what has become of the report of their certificate.
// They stay on the phone, and the wallet's key in use, until the platform has taken one of them.
import { catchError, concatMap, from, lastValueFrom, type Observable, tap } from 'rxjs';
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
      const [next, ...others] = read(identity);
      if (!next || !speaksOfKey(failure)) throw failure;
      return from(use(next, identity)).pipe(
        concatMap(() => {
          write(identity, others);
          return withAnyKey(question, identity, true);
        }),
      );
    }),
  );
}

/** For a customer whose first key was reported when the module ended: it is in use from now on, as far as the bank knows the wallet. */
export async function useFirstKey(identity: WalletIdentity, wallet: WalletState): Promise<void> {
  const [key, ...others] = read(identity);
  if (!key || identity.getUserId()) return;
  await use(key, identity);
  write(identity, others);
  wallet.updateWalletInfo({ id: key.walletId, certificate: true });
  await lastValueFrom(wallet.getDbWalletState(), { defaultValue: undefined });
}

/** The one from before isn't taken any more. */
async function use({ certificate, certificateId, reportedAt: _, ...key }: NewKey, identity: WalletIdentity) {
  if (certificate) await Injector.get(Cbrpm).userSetCert(key.userId, KeyType.wallet, fromBase64(certificate));
  const old = identity.getUserId();
  identity.remember(key);
  identity.currentCertUcId = certificateId;
  if (old) destroyKey(old);
}

/** One that can't be destroyed is of no use to anybody either. */
export async function destroyKey(userId: string): Promise<void> {
  await Injector.get(Cbrpm)
    .userDestroy(userId)
    .catch((error) => logFailure('Ошибка userDestroy', error));
}
