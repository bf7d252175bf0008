// What a notification's message says.
import { toLink } from '~/morvel_core/utils/text_utils';

/** The message as HTML. Its lines are broken by tags, by new lines or by both: each break stands once. */
export function normalizeMessage(message = ''): string {
  return toLink(message.replace(/\s*<\s?\/?\s?br\s?\/?\s?>\s*/g, '<br/>').replace(/\s*\n\s*/g, '<br/>'));
}
