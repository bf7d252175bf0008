// The text for an error of a failed operation.
import type { Context } from '~/toolkit/state';
import { toNonBreaking } from './l10n';
import { Texts } from './page_texts';

type ShownError = {
  readonly code: string;
  /** The field it belongs to; "common" when it belongs to the page as a whole. */
  readonly field?: string;
  /** Shown when no table knows the error. */
  readonly message?: string;
  /** Stand in place of "{0}", "{1}" and so on. */
  readonly args?: readonly unknown[];
  /** The page itself has found the error and must have a text for it: a missing text is reported. */
  readonly isOwn?: boolean;
  /** The input that the error belongs to, if the page has none of that name. */
  readonly missingInput?: string | undefined;
};

/** Looks under "errors" for "field.code", and for the code alone if the field is "common". */
export function getErrorMessage(context: Context, error: ShownError): string {
  const { code, field, message, args, isOwn, missingInput } = error;
  const key = `errors.${field === undefined ? '' : `${field}.`}${code}`;
  const texts = new Texts(context);
  const text = texts.find(key, ...(field === 'common' ? [`errors.${code}`] : []));
  if (typeof text !== 'string') {
    if (message !== undefined) return message;
    // Servers know more codes than the tables: the customer then reads something general.
    const general = texts.find('unmappedError');
    const report = isOwn && missingInput ? `No input "${missingInput}" for the error "${code}"` : undefined;
    if (isOwn || general === undefined) texts.missing(key, report);
    return String(general ?? key);
  }
  const filled = args ? text.replace(/\{(\d+)\}/g, (_, position) => String(args[position] ?? '')) : text;
  return toNonBreaking(filled);
}
