// How it is found out whether the platform has done something when its answer is lost.
import { map, type Observable } from 'rxjs';
import { askAgain } from '~/morvel_core/waiting/ask_again';
import { notDone } from './wallet_errors';

/** Asks until it is done. When it still isn't in the end, `failure` tells why. */
export function untilDone(isDone: Observable<boolean>, failure: unknown = notDone()): Observable<true> {
  return askAgain(isDone, (is, isLast) => is || isLast, { insists: true }).pipe(
    map((is) => {
      if (!is) throw failure;
      return is;
    }),
  );
}
