// Finds the text that the customer reads for an error.
import type { Context } from '~/toolkit/state';
import { toNonBreaking } from './l10n';
import { Texts } from './page_texts';

type ShownError = {
  readonly code: string;
  /** The field that the error belongs to, or "common" if it concerns the whole page. */
  readonly field?: string;
  /** Shown if there is no text for the error. */
  readonly message?: string;
  /** Values for the placeholders "{0}", "{1}" and so on. */
  readonly args?: readonly unknown[];
  /**
   * Whether the page's own checks have found the error. If such an error has no text, `reportMissing` tells the
   * developer.
   */
  readonly foundByPage?: boolean;
  /**
   * The name of the error's field if the page has no place to show errors of this field. `reportMissing` then tells the
   * developer, if the page's own checks have found the error and there is no text for it.
   */
  readonly missingInput?: string | undefined;
};

/**
 * Returns the text with the key "errors.field.code", or "errors.code" if the error has no field. For the field "common"
 * both keys are tried. If there is no such text, returns the error's message or, without a message, a general text.
 */
export function getErrorMessage(context: Context, error: ShownError): string {
  const { code, field, message, args, foundByPage, missingInput } = error;
  const key = `errors.${field === undefined ? '' : `${field}.`}${code}`;
  const texts = new Texts(context);
  const text = texts.find(key, ...(field === 'common' ? [`errors.${code}`] : []));
  if (typeof text !== 'string') {
    if (message !== undefined) return message;
    // Servers send more error codes than there are texts. For a code without a text, the customer reads a general
    // message.
    const general = texts.find('unmappedError');
    const report = foundByPage && missingInput ? `No input "${missingInput}" for the error "${code}"` : undefined;
    if (foundByPage || general === undefined) texts.missing(key, report);
    return String(general ?? key);
  }
  const filled = args ? text.replace(/\{(\d+)\}/g, (_, position) => String(args[position] ?? '')) : text;
  return toNonBreaking(filled);
}
