// Restrictions that courts and authorities have imposed on the customer's wallet.
import { map, type Observable } from 'rxjs';
import * as v from 'valibot';
import { fields, jsonRecord, number, text } from '~/morvel_core/utils/json_record';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';

/** All fields of a restriction, in the order in which `toJson` returns them. */
const keys = {
  name: text,
  /** The kind of restriction, such as "ARREST". */
  code: text,
  ...fields(text, 'governmentType governmentDocType docName docNumber'),
  status: v.optional(v.unknown()),
  amount: number,
};
const RestrictionDto = jsonRecord(v.object(keys));
export type RestrictionDto = v.InferOutput<typeof RestrictionDto>;

/** Returns all fields, with null for missing ones. */
export function toJson(restriction: RestrictionDto): Record<keyof RestrictionDto, unknown> {
  const entries = Object.keys(keys).map((key) => [key, restriction[key as keyof RestrictionDto] ?? null]);
  return Object.fromEntries(entries);
}

export function getRestrictions({ service }: WalletState): Observable<RestrictionDto[]> {
  return service
    .post('/wallet/restrictions/all', {})
    .pipe(map((reply) => v.parse(v.object({ restrictions: v.array(RestrictionDto) }), reply).restrictions));
}
