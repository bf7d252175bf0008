// The platform exists in two versions, made by two vendors. This file says how the second vendor's version differs.
// Code that only this version needs is loaded on demand. Nothing in this application selects the second vendor.
import { concatMap, from, type Observable } from 'rxjs';
import { Config } from '~/ravel_app/config/config';
import type { SignedXml } from '~/wallet/core/platform/platform_document';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';

export const isSecondVendor = () => Config.environment.get('enableFerrant') === true;

/**
 * Whether documents with a signed digest contain the fingerprint of the wallet's key. All do, except those for the
 * second vendor's emulator.
 */
export const hasFingerprints = (config: Config) =>
  !isSecondVendor() || config.get('ovant.cbr_pm_emulator_enabled') !== true;

/**
 * Sends a request with a signed document and emits the reply. The second vendor's platform normally replies only after
 * the wallet has decrypted an envelope with encrypted content, see `customer_envelope.ts`. If the platform replies
 * without having provided an envelope, the wallet still waits for the envelope. With `untilReply`, the returned
 * observable then completes without a value instead.
 */
export function withEnvelope(
  wallet: WalletState,
  signed: SignedXml,
  request: Observable<unknown>,
  { untilReply = false } = {},
): Observable<unknown> {
  if (!isSecondVendor()) return request;
  return from(import('./customer_envelope')).pipe(
    concatMap(({ answerEnvelope }) => answerEnvelope(wallet, signed, request, untilReply)),
  );
}
