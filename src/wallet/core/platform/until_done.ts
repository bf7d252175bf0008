// How it is found out whether the platform has done something when its answer is lost.
import { catchError, map, type Observable } from 'rxjs';
import { CbrpmError, SdkStatus } from '~/cbrpm/cbrpm_error';
import { NobodyKnows } from '~/morvel_core/api_client/failures';
import { askAgain } from '~/morvel_core/waiting/ask_again';

/** Asks until it is done. When it still isn't in the end, `failure` tells why. */
export function untilDone(isDone: Observable<boolean>, failure: unknown): Observable<true> {
  return askAgain(withOnePassword(isDone), (is, isLast) => is || isLast, { insists: true }).pipe(
    map((is) => {
      if (!is) throw failure;
      return is;
    }),
  );
}

/** For a question that is asked again: who doesn't enter the key's password isn't asked for it each time. */
export const withOnePassword = <T>(question: Observable<T>): Observable<T> =>
  question.pipe(
    catchError((failure) => {
      const isDeclined = failure instanceof CbrpmError && failure.status === SdkStatus.passwordNeeded;
      throw isDeclined ? new NobodyKnows() : failure;
    }),
  );
