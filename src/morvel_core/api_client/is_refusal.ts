// Tells a refusal from a failure that leaves open what the bank has done.
import { ServerErrorList } from '~/ravel_app/forms/form_error';

/** Whether the bank has surely not done what it was asked. Its silence, and what a proxy says in its place, say nothing. */
export function isRefusal(failure: unknown): failure is ServerErrorList {
  return failure instanceof ServerErrorList && !['gateway_timeout', 'nginx'].includes(failure.code);
}
