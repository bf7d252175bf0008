// What courts and authorities have laid on the customer's wallet.
import { map, type Observable } from 'rxjs';
import * as v from 'valibot';
import { fields, jsonRecord, number, text } from '~/morvel_core/utils/json_record';
import { walletClient } from '~/morvel_core/utils/wallet_client';

const RestrictionDto = jsonRecord(
  v.object({
    /** "ARREST" and other kinds. */
    code: text,
    amount: number,
    status: v.optional(v.unknown()),
    ...fields(text, 'name governmentType governmentDocType docName docNumber'),
  }),
);
export type RestrictionDto = v.InferOutput<typeof RestrictionDto>;

export function getRestrictions(): Observable<RestrictionDto[]> {
  return walletClient()
    .send('POST', '/wallet/restrictions/all', { body: {} })
    .pipe(map((reply) => v.parse(v.object({ restrictions: v.array(RestrictionDto) }), reply).restrictions));
}
