// The server's description of a document's field: its label, its type and the options to choose from.
import * as v from 'valibot';
import { type JsonObject, toJsonObject } from '~/host/json';
import { fields, flag, identifier, jsonRecord, text, words } from '~/morvel_core/utils/json_record';
import { entriesInServerOrder } from '~/morvel_core/utils/server_order';

/** An option: the document stores `id`, and the customer reads `name`. */
const SelectItem = jsonRecord(v.object({ id: v.string(), name: v.optional(v.unknown()) }));
export type SelectItem = v.InferOutput<typeof SelectItem>;

export const FieldType = jsonRecord(
  v.object({
    ...fields(
      text,
      'name type typeControl prefix externalId label controlType counterAwareField blockId hint currency',
    ),
    ...fields(text, 'paramName paramValue'),
    ...fields(identifier, 'value defaultValue'),
    ...fields(flag, 'isShow required readOnly'),
    order: v.optional(v.pipe(v.number(), v.integer())),
    /** The options. Only fields with a choice have them. */
    from: v.optional(v.array(SelectItem)),
  }),
  ({ controlType, from }) => ({ from: from == null ? undefined : choices(String(controlType), from) }),
);
export type FieldType = v.InferOutput<typeof FieldType>;

/**
 * Returns the field updated with a new description from the server. Properties that the description lacks stay as they
 * were.
 */
export function fillFromJson(field: FieldType, json: unknown): FieldType {
  const changes = Object.entries(v.parse(FieldType, json)).filter(([, value]) => value !== undefined);
  return { ...field, ...Object.fromEntries(changes) };
}

/** Returns how the server wants a field to look: its "maxlength", and the rules of its "style" by name. */
export function resolveAttributes({ maxlength, style }: JsonObject) {
  const rules = style == null ? [] : String(style).split(';');
  return {
    maxlength: /^\d+$/.test(String(maxlength)) ? Number(maxlength) : undefined,
    style: new Map(rules.map((rule) => [rule.split(':', 1)[0], rule.split(':').at(-1)])),
  };
}

/**
 * Converts a field's options, whose form depends on the type of the control. Returns undefined for fields without a
 * choice.
 */
function choices(controlType: string, from: unknown): unknown {
  const isOneOf = (names: string[]) => names.includes(controlType);
  if (isOneOf(words('acc_combo loan_combo card_combo'))) {
    return entriesInServerOrder(toJsonObject(from)).map(([, item]) => ({
      id: String(toJsonObject(item).id),
      name: toJsonObject(item).name,
    }));
  }
  if (isOneOf(words('combo combo_no_key')))
    return entriesInServerOrder(toJsonObject(from)).map(([id, name]) => ({ id, name }));
  if (controlType !== 'branch_combo') return undefined;
  return Array.isArray(from) ? from.map(({ key, value }: JsonObject) => ({ id: key, name: value })) : from;
}
