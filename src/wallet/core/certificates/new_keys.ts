// Keys that the platform may have taken in place of the wallet's: nobody knows what has become of the report of their
// certificate. They stay on the phone, and the wallet's key in use, until the platform has taken one of them.
import { catchError, concatMap, defer, from, lastValueFrom, type Observable, tap } from 'rxjs';
import * as v from 'valibot';
import { Cbrpm } from '~/cbrpm/cbrpm';
import { CbrpmError, SdkStatus } from '~/cbrpm/cbrpm_error';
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
  /** In base64. */
  certificate: v.string(),
  certificateId: v.optional(v.string()),
  /** In milliseconds since 1970. */
  reportedAt: v.number(),
});
type NewKey = v.InferOutput<typeof NewKey>;

/** The phone gives a report up after a minute, and it can still arrive in the next. */
const underWay = 2 * patience.operation;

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
 * For a question that is signed with the wallet's key: where the platform refuses that, the next of the new ones is
 * asked with. The one that it takes is the wallet's from then on; the others go once their reports can't arrive any
 * more.
 */
export function withAnyKey<T>(question: Observable<T>, identity: WalletIdentity): Observable<T> {
  return defer(() => {
    const [askedAt, askedWith] = [Date.now(), identity.getUserId()];
    return question.pipe(
      tap(() => {
        for (const { userId, reportedAt } of read(identity)) {
          if (askedAt < reportedAt + underWay) continue;
          forgetNewKey(identity, userId);
          destroyKey(userId);
        }
      }),
      catchError((failure) => {
        if (!speaksOfKey(failure)) throw failure;
        return from(replaceKey(askedWith, identity)).pipe(
          concatMap((isReplaced) => {
            if (!isReplaced) throw failure;
            return withAnyKey(question, identity);
          }),
        );
      }),
    );
  });
}

const replacements = new WeakMap<WalletIdentity, Promise<boolean>>();

/** Several questions can be refused at once: the first has the key replaced for all. False when there is no other. */
function replaceKey(refused: string, identity: WalletIdentity): Promise<boolean> {
  const running = replacements.get(identity);
  if (running || identity.getUserId() !== refused) return running ?? Promise.resolve(true);
  const replacement = useNext(identity).finally(() => replacements.delete(identity));
  replacements.set(identity, replacement);
  return replacement;
}

/** One that the crypto SDK can't use counts as none: the customer may order another. It is tried again later. */
async function useNext(identity: WalletIdentity): Promise<boolean> {
  const [next] = read(identity);
  if (!next) return false;
  try {
    await use(next, identity);
    return true;
  } catch (failure) {
    if (!(failure instanceof CbrpmError) || failure.status === SdkStatus.passwordNeeded) throw failure;
    logFailure('A new key can not be used', failure);
    return false;
  }
}

/** For a customer whose first key was reported when the module ended: it is in use from now on. */
export async function useFirstKey(identity: WalletIdentity, wallet: WalletState): Promise<void> {
  const [key] = read(identity);
  if (!key || identity.getUserId()) return;
  await use(key, identity);
  wallet.updateWalletInfo({ id: key.walletId, certificate: true });
  await lastValueFrom(wallet.getDbWalletState(), { defaultValue: undefined });
}

/** The one from before isn't taken any more. */
async function use({ certificate, certificateId, reportedAt: _, ...key }: NewKey, identity: WalletIdentity) {
  await Injector.get(Cbrpm).userSetCert(key.userId, KeyType.wallet, fromBase64(certificate));
  const old = identity.getUserId();
  identity.remember(key);
  identity.currentCertUcId = certificateId;
  forgetNewKey(identity, key.userId);
  // Two logins of one customer can come to the same key.
  if (old && old !== key.userId) destroyKey(old);
}

/** One that can't be destroyed is of no use to anybody either. */
export async function destroyKey(userId: string): Promise<void> {
  await Injector.get(Cbrpm)
    .userDestroy(userId)
    .catch((error) => logFailure('Ошибка userDestroy', error));
}
