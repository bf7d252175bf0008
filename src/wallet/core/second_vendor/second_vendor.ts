// Where the platform's second vendor wants things done otherwise than the first. What it takes is loaded only for it,
// and nothing in this application chooses it.
import { concatMap, from, type Observable } from 'rxjs';
import { Config } from '~/ravel_app/config/config';
import type { SignedXml } from '~/wallet/core/platform/platform_document';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';

export const isSecondVendor = () => Config.environment.get('enableFerrant') === true;

/** Its emulator takes documents without the key's fingerprint. */
export const hasFingerprints = (config: Config) =>
  !isSecondVendor() || config.get('ovant.cbr_pm_emulator_enabled') !== true;

/**
 * For a request that brings a signed document: gives its reply. Before it replies, the second vendor wants something
 * from the wallet. With `untilReply` a reply that comes first ends the chain without a value.
 */
export function withEnvelope(
  wallet: WalletState,
  signed: SignedXml,
  request: Observable<unknown>,
  { untilReply = false } = {},
): Observable<unknown> {
  if (!isSecondVendor()) return request;
  return from(import('./customer_envelope')).pipe(
    concatMap(({ answerMeanwhile }) => answerMeanwhile(wallet, signed, request, untilReply)),
  );
}
