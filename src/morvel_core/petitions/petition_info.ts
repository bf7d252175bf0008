// The details of a document, which the server sends when a page opens it.
import * as v from 'valibot';
import { isJsonObject, type JsonObject } from '~/host/json';
import { fields as fieldsOf, jsonRecord, text } from '~/morvel_core/utils/json_record';
import { isOn } from '~/ravel_app/config/config';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { FieldType } from './field_type';

const wholeNumber = v.pipe(v.unknown(), v.transform(Number), v.integer());

/** A file that is attached to a document. */
export const AttachmentInfo = jsonRecord(
  v.object({
    /** Undefined until the file is uploaded. Some stored files have only an `id`. */
    uuid: text,
    id: v.optional(wholeNumber),
    name: v.optional(v.string(), ''),
    ...fieldsOf(text, 'kind contentType'),
    /** In bytes. */
    size: v.optional(wholeNumber, 0),
  }),
  ({ uuid, uid, size, length }) => ({ uuid: uuid || uid, size: size ?? length }),
);
export type AttachmentInfo = v.InferOutput<typeof AttachmentInfo>;

/** Other properties that the server sends are kept as they are. */
export const PetitionInfo = jsonRecord(
  v.looseObject({
    ...fieldsOf(text, 'typeName state stateInfo'),
    attachments: v.optional(v.array(AttachmentInfo), []),
    fields: v.optional(v.custom<Dictionary>(isJsonObject)),
    /** The descriptions of the fields. Only some servers send them. */
    fieldTypes: v.optional(v.array(FieldType), []),
    /** The names of the available actions: see document_actions.ts. */
    availableActions: v.fallback(v.array(v.string()), []),
  }),
  ({ fields, stateInfo, availableActions }) => {
    const values = fieldValues(fields);
    const fieldTypes = Array.isArray(fields) ? fields.filter(hasName) : undefined;
    return {
      fields: values,
      fieldTypes,
      stateInfo: stateInfo ?? (isJsonObject(values) ? values.stateInfo : undefined),
      availableActions: withExport(actionNames(availableActions)),
    };
  },
);
export type PetitionInfo = v.InferOutput<typeof PetitionInfo>;

/**
 * Returns an object with the values by field name. `source` is either such an object already, or a list of objects with
 * `name` and `value`. Anything else is returned unchanged.
 */
export function fieldValues(source: unknown): unknown {
  if (!Array.isArray(source)) return isJsonObject(source) ? dictionary(source) : source;
  return dictionary(Object.fromEntries(source.filter(hasName).map(({ name, value }) => [name, value])));
}

/**
 * Returns the names of the available actions. Some servers send a list of them, others an object that tells for each
 * action whether it is available.
 */
export function actionNames(source: unknown): unknown {
  return isJsonObject(source) ? Object.keys(source).filter((name) => source[name] === true) : (source ?? []);
}

function withExport(actions: unknown): unknown {
  const isAdded = Array.isArray(actions) && actions.includes('hasPrint') && isOn('ovant.petition.view.add_export_pdf');
  return isAdded ? [...actions, 'exportPdf'] : actions;
}

const hasName = (field: unknown): field is JsonObject => isJsonObject(field) && field.name != null;
