// Tells a refusal from a failure that leaves open what the bank has done.
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';

/** Time was up before the bank had given a final answer. */
export class NobodyKnows extends ServerErrorList {
  constructor() {
    super(new FormError({ code: 'timeout', message: 'Истекло время ожидания' }));
  }
}

/** The bank itself has answered. Where a request didn't get that far, it says nothing of what was asked about. */
export class BankRefusal extends ServerErrorList {}

/** Whether the bank has surely not done what it was asked. Its silence, and what a proxy says in its place, say nothing. */
export function isRefusal(failure: unknown): failure is ServerErrorList {
  if (!(failure instanceof ServerErrorList) || failure instanceof NobodyKnows) return false;
  return !['gateway_timeout', 'nginx'].includes(failure.code);
}
