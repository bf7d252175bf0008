// A document in the list of the customer's documents.
import * as v from 'valibot';
import { isJsonObject } from '~/host/json';
import {
  dateTimeOrUndefined,
  fields,
  flag,
  identifier,
  jsonRecord,
  number,
  text,
} from '~/morvel_core/utils/json_record';
import type { Dictionary } from '~/toolkit/dictionary';
import { actionNames, fieldValues } from './petition_info';

const SignatureDto = jsonRecord(
  v.object({
    signTime: dateTimeOrUndefined,
    signerId: number,
    ...fields(text, 'signerName type signerType securityUserId'),
  }),
  // Drop an offset such as "+03:00", so that the time is shown as it is written.
  ({ signTime }) => ({ signTime: typeof signTime === 'string' ? signTime.split('+')[0] : undefined }),
);

export const PetitionHistory = jsonRecord(
  v.object({
    id: v.pipe(v.number(), v.integer(), v.transform(String)),
    number: identifier,
    ...fields(dateTimeOrUndefined, 'date dateCreated chargeDate'),
    /** The code of the document's type. */
    type: v.optional(v.string(), ''),
    ...fields(text, 'name stateInfo categoryCode'),
    /** In lower case. */
    state: v.string(),
    fieldValues: v.custom<Dictionary>(isJsonObject),
    viewed: flag,
    signatures: v.optional(v.array(SignatureDto), []),
    attachments: v.optional(v.array(jsonRecord(v.object({ id: number, name: text }))), []),
    /** The names of the available actions: see document_actions.ts. */
    availableActions: v.array(v.string()),
  }),
  ({ state, fieldValues: values, availableActions }) => ({
    state: String(state ?? 'new').toLowerCase(),
    fieldValues: fieldValues(values || {}),
    availableActions: actionNames(availableActions || []),
  }),
);
export type PetitionHistory = v.InferOutput<typeof PetitionHistory>;
