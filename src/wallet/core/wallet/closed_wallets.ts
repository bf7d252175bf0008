// The customer's earlier wallets, which are closed.
import type { Observable } from 'rxjs';
import * as v from 'valibot';
import { jsonRecord, text } from '~/morvel_core/utils/json_record';
import { localDateFormat } from '~/ravel_app/date_utils/date_format';
import { withAcceptedKey } from '~/wallet/core/certificates/key_in_use';
import { steps } from '~/wallet/core/platform/steps';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';

const day = v.optional(v.pipe(v.string(), v.transform(localDateFormat.parse)));
const ClosedWallet = jsonRecord(v.object({ walletId: v.string(), walletNumber: text, startDate: day, endDate: day }));
/** `startDate` and `endDate` are the wallet's first and last day. */
export type ClosedWallet = v.InferOutput<typeof ClosedWallet>;

const Question = v.object({ xml: v.string(), operationId: v.nullish(v.string(), null) });
const Answer = jsonRecord(v.object({ reports: v.optional(v.array(ClosedWallet), []) }));

export function getClosedAccountInfo(wallet: WalletState): Observable<readonly ClosedWallet[]> {
  const { identity, service } = wallet;
  const exchange = steps(async (step) => {
    const { fingerprint } = identity.sender;
    const asked = await step(service.post('/cbr_pm/pre_get_closed_account_info', { fingerprint }));
    const { xml, operationId } = v.parse(Question, asked);
    const signed = await step(service.sign(xml));
    const reply = await step(service.post('/cbr_pm/get_closed_account_info', { ...signed, operationId }));
    return v.parse(Answer, reply).reports;
  });
  return withAcceptedKey(wallet, () => exchange);
}
