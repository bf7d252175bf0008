// The kinds of request failures. They differ in what they say about whether the bank has carried out the request.
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';

/**
 * The bank may or may not have carried out the request: it didn't answer, it had an internal error, or another server
 * answered in its place.
 */
export class UncertainFailure extends ServerErrorList {}

/** The result of a whole operation is unknown, usually because the bank gave no final answer in time. */
export class OutcomeUnknown extends UncertainFailure {
  constructor() {
    super(new FormError({ code: 'timeout', message: 'Истекло время ожидания' }));
  }
}

/**
 * The bank itself has rejected the request. A request that never reached the bank fails with a plain `ServerErrorList`
 * instead, so that `poll` knows that it can try again.
 */
export class BankRejection extends ServerErrorList {}

/** The bank doesn't accept the login any more, and hasn't carried out the request. */
export class LoginRejected extends ServerErrorList {
  constructor() {
    super(new FormError({ code: 'login_refused', message: 'Сеанс завершен' }));
  }
}

/** Whether it is certain that the bank hasn't carried out the request. */
export function isRejection(failure: unknown): failure is ServerErrorList {
  return failure instanceof ServerErrorList && !(failure instanceof UncertainFailure);
}
