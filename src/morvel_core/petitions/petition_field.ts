// A form control for one field of a document. It converts the server's value to the field's type.
import * as v from 'valibot';
import { isJsonObject, type JsonObject } from '~/host/json';
import { dateTimeOrUndefined } from '~/morvel_core/utils/json_record';
import { dateTimeSecondsToTimeZone, parseDate } from '~/ravel_app/date_utils/date_format';
import { DataFormControl } from '~/ravel_app/forms/data_form_control';

type Entry = { readonly key: unknown; readonly value: unknown };

const kinds = {
  text: v.pipe(v.unknown(), v.transform(String)),
  number: v.union([v.number(), v.pipe(v.string(), v.decimal(), v.transform(Number))]),
  /** A date. Without a time zone it is local time. If the server's text can't be parsed, the field is empty. */
  date: v.pipe(
    v.string(),
    v.transform((text) => v.parse(dateTimeOrUndefined, text) ?? parseDate(text)),
  ),
  flag: v.pipe(
    v.unknown(),
    v.transform((value) => value === '1' || String(value).toLowerCase() === 'true'),
  ),
  list: v.array(v.unknown()),
  /** A selected option. The document stores only its "key". */
  choice: v.custom<JsonObject>(isJsonObject),
  /**
   * A selected option with its key and the text for the customer. If the document contains only the key, the key is
   * also used as the text.
   */
  entry: v.union([
    v.custom<Entry>((value) => isJsonObject(value) && 'key' in value),
    v.pipe(
      v.unknown(),
      v.transform((key): Entry => ({ key, value: key })),
    ),
  ]),
};
type Kinds = { [K in keyof typeof kinds]: NonNullable<v.InferOutput<(typeof kinds)[K]>> };

/** For example `new PetitionField('amount', 'number')`. Text fields need only a name. */
export class PetitionField<K extends keyof Kinds = 'text'> extends DataFormControl<Kinds[K]> {
  constructor(
    key: string,
    private readonly kind = 'text' as K,
    defaultValue?: Kinds[K],
  ) {
    super(key, defaultValue);
  }

  /** Sets the value from the document. A value of the wrong type is ignored, with a warning in the console. */
  read(written: unknown): void {
    const { success, output } = v.safeParse(kinds[this.kind], written);
    if (success) this.setValue(output as Kinds[K]);
    // Don't log the value, because it is the customer's data.
    else console.warn(`Error deserialize field ${this.key}: the value isn't of the kind "${this.kind}"`);
  }
}

/** Converts a form control's value to the form in which documents store it. */
export function writeValue(value: unknown): unknown {
  if (value instanceof Date) {
    return `${dateTimeSecondsToTimeZone.format(value)}.${String(value.getMilliseconds()).padStart(3, '0')}`;
  }
  return (isJsonObject(value) ? value.key : value) ?? null;
}
