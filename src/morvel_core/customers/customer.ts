// A customer for whom the signed-in user acts: the user themselves, or a company, for example.
import { map, type Observable } from 'rxjs';
import * as v from 'valibot';
import type { Session } from '~/morvel_core/session/session_service';
import { identifier, jsonRecord, text } from '~/morvel_core/utils/json_record';
import { walletClient } from '~/morvel_core/utils/wallet_client';

const Customer = jsonRecord(
  v.object({
    id: identifier,
    name: v.optional(v.string(), ''),
    /** "solotrader" for a sole trader. */
    type: text,
    isCorporate: v.optional(v.boolean(), false),
    customAddress: text,
    current: v.optional(v.boolean(), true),
  }),
);
export type Customer = v.InferOutput<typeof Customer>;

/** An application can provide this to load the customers in its own way instead of from the wallet's server. */
export abstract class HttpCustomer {
  abstract customerList(applicationType: string | undefined, session: Session): Observable<readonly Customer[]>;
}

/** The server replies with a list, or with a single object if there is only one customer. */
export function loadCustomers(applicationType: string | undefined, session: Session): Observable<Customer[]> {
  return walletClient()
    .send('GET', '/wallet/customer/getCustomer', { body: { applicationType: applicationType ?? null }, session })
    .pipe(map((reply) => v.parse(v.array(Customer), Array.isArray(reply) ? reply : [reply])));
}
