// Converts the server's JSON objects to typed records. A schema lists the fields and their types.
import * as v from 'valibot';
import { isJsonObject, type JsonObject, toJsonObject } from '~/host/json';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';

/**
 * Returns a schema for a JSON object. A `null` counts as a missing field, and so does an empty string or a 0 that the
 * field's type doesn't allow: servers send these for values that they don't have. `arrange` returns the values of
 * fields that the server sends under another name or in another form.
 */
// @__NO_SIDE_EFFECTS__
export function jsonRecord<const S extends v.GenericSchema>(schema: S, arrange?: (json: JsonObject) => JsonObject) {
  return v.pipe(
    v.custom<JsonObject>(isJsonObject, 'The value is not an object'),
    v.transform((json) => {
      const values = arrange ? dictionary(json, arrange(json)) : json;
      const all = Object.values(values);
      const present = withoutNulls(values);
      return (all.includes('') || all.includes(0) ? withoutEmpty(schema, present) : present) as v.InferInput<S>;
    }),
    schema,
  );
}

/**
 * Returns a function that checks whether a reply contains at least one of these fields. Some gateways report an error
 * as a successful reply, which would otherwise be read as an empty list, an empty document or a balance of 0.
 */
export const hasAnyField =
  (...names: string[]) =>
  (reply: unknown): boolean => {
    const record = toJsonObject(reply);
    return names.some((name) => record[name] != null && record[name] !== '');
  };

function withoutEmpty(schema: v.GenericSchema, values: JsonObject): JsonObject {
  const issues = v.safeParse(schema, values).issues ?? [];
  // An issue without a path is about the whole record, so any of its fields can be the cause.
  const isWrong = (key: string) => issues.some(({ path }) => !path || path[0].key === key);
  const isKept = ([key, value]: [string, unknown]) => !((value === '' || value === 0) && isWrong(key));
  return Object.fromEntries(Object.entries(values).filter(isKept));
}

/**
 * Returns the object without the fields that are null. Copies it only if there are any, because copying thousands of
 * records would be slow.
 */
function withoutNulls(values: JsonObject): JsonObject {
  if (!Object.values(values).includes(null)) return values;
  const kept: Dictionary = dictionary();
  for (const key of Object.keys(values)) if (values[key] !== null) kept[key] = values[key];
  return kept;
}

export const text = v.optional(v.string());
export const number = v.optional(v.number());
export const flag = v.optional(v.boolean());

/** An optional value of any type, converted by `read`. */
// @__NO_SIDE_EFFECTS__
export function readAs<T>(read: (value: unknown) => T) {
  return v.optional(v.pipe(v.unknown(), v.transform(read)));
}

/** Whether the value is exactly `true`. Undefined if the field is missing. */
export const isTrue = readAs((value) => value === true);

/** A text. The server may also send a number. */
export const identifier = readAs(String);

/** Parses a date in ISO 8601 form, with or without a time. Without a time zone it is local time. */
export function parseDateTime(written: string): Date | undefined {
  // `new Date` also accepts many other texts: "12" would be a day in December.
  if (!/^\d{4}-\d\d-\d\d([T ]\d\d:\d\d[^ ]*)?$/.test(written)) return undefined;
  const date = new Date(written.length === 10 ? `${written}T00:00` : written);
  return Number.isNaN(date.getTime()) ? undefined : date;
}
export const requiredDateTime = v.pipe(v.string(), v.transform(parseDateTime), v.date());

export const optionalDateTime = v.optional(requiredDateTime);
/** Also undefined if the date can't be parsed. */
export const dateTimeOrUndefined = v.fallback(optionalDateTime, undefined);

type Words<S extends string> = S extends `${infer First} ${infer Rest}` ? First | Words<Rest> : S;

/** Splits long lists of names at the spaces. The result's type is the union of all names. */
// @__NO_SIDE_EFFECTS__
export function words<const S extends string>(...lines: S[]): Words<S>[] {
  return lines.flatMap((line) => line.split(' ')) as Words<S>[];
}

/** Returns the same schema for each of several fields. Their names are separated by spaces, as for `words`. */
// @__NO_SIDE_EFFECTS__
export function fields<K extends v.GenericSchema, const S extends string>(kind: K, ...lines: S[]) {
  return Object.fromEntries(words(...lines).map((name) => [name, kind])) as Record<Words<S>, K>;
}
