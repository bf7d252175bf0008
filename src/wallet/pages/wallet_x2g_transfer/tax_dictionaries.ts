// The options of the tax fields in which the customer selects a code. If the application provides no options, the
// bank's server does.
import { concatMap, from, map, type Observable, of } from 'rxjs';
import * as v from 'valibot';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';

/** The payer's status (field 101) and the reason for the payment (field 106). */
export type TaxDictionary = 'tax_status' | 'tax_reason';

const taxRecord = v.object({
  /** The value that is written into the payment. */
  code: v.string(),
  description: v.string(),
});
export type TaxRecord = Readonly<v.InferOutput<typeof taxRecord>>;

/** An application can provide its own options. */
export abstract class TaxDictionaries {
  abstract load(type: TaxDictionary): Promise<readonly TaxRecord[]>;
}

export function taxRecords(type: TaxDictionary): Observable<readonly TaxRecord[]> {
  const provided = Injector.find(TaxDictionaries)?.load(type) ?? Promise.resolve([]);
  return from(provided).pipe(concatMap((records) => (records.length > 0 ? of(records) : fromServer(type))));
}

function fromServer(type: TaxDictionary): Observable<readonly TaxRecord[]> {
  const body = { type, max: 100, offset: 0 };
  return Injector.get(ApiClient)
    .send('POST', '/json/dictionary/list', { body })
    .pipe(map((reply) => v.parse(v.fallback(v.array(taxRecord), []), reply)));
}
