// What courts and authorities have laid on the customer's wallet.
import { map, type Observable } from 'rxjs';
import * as v from 'valibot';
import { fields, jsonRecord, number, text } from '~/morvel_core/utils/json_record';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';

/** The keys of the JSON form, in their order. */
const keys = {
  name: text,
  /** "ARREST" and other kinds. */
  code: text,
  ...fields(text, 'governmentType governmentDocType docName docNumber'),
  status: v.optional(v.unknown()),
  amount: number,
};
const RestrictionDto = jsonRecord(v.object(keys));
export type RestrictionDto = v.InferOutput<typeof RestrictionDto>;

/** With all keys, `null` standing for what is missing. */
export function toJson(restriction: RestrictionDto): Record<keyof RestrictionDto, unknown> {
  const entries = Object.keys(keys).map((key) => [key, restriction[key as keyof RestrictionDto] ?? null]);
  return Object.fromEntries(entries);
}

export function getRestrictions({ service }: WalletState): Observable<RestrictionDto[]> {
  return service
    .post('/wallet/restrictions/all', {})
    .pipe(map((reply) => v.parse(v.object({ restrictions: v.array(RestrictionDto) }), reply).restrictions));
}
