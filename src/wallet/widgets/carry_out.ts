// Has the bank do something that nothing may stop half way. It covers its page until the result is there. A customer who leaves
// all the same, or for whom the host opens another page, reads the result wherever they are by then.
import { catchError, defer, EMPTY, filter, finalize, type Observable, take, takeUntil, throwError, timer } from 'rxjs';
import { NobodyKnows } from '~/morvel_core/api_client/is_refusal';
import { Progress } from '~/morvel_core/progress/progress';
import { LoginRefused } from '~/morvel_core/waiting/ask_again';
import { News } from '~/morvel_widgets/outcomes/news';
import type { Outcome, Undertaking } from '~/morvel_widgets/outcomes/undertakings';
import { Injector } from '~/ravel_app/injector/injector';
import { getErrorMessage } from '~/ravel_app/localization/error_message';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { routeOf } from '~/toolkit/route_view';
import type { Context } from '~/toolkit/state';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';

/** So long the customer sees only that something turns, in milliseconds. */
const silentTime = 10_000;

/**
 * Gives what comes of the work, or fails, while the customer is on the page. Else that closes, and so it does when nobody knows
 * how the work has ended: nothing is to be done a second time there. Don't end the subscription with the page.
 */
export function carryOut<T>(page: Context, undertaking: Undertaking, work: Observable<T>): Observable<T> {
  return defer(() => {
    const news = new News({ ...undertaking, outcome: { name: 'broken' } });
    const route = routeOf(page);
    Progress.showProgress(page);
    news.work.add(
      timer(silentTime, silentTime)
        .pipe(filter(isCovered), take(1))
        .subscribe(() => news.tell({ name: 'running' })),
    );
    route?.result.then(() => news.leave());
    const isForPage = (outcome: Outcome | undefined): boolean => {
      Progress.hideProgress(page);
      const isHere = route?.isCurrent === true && outcome?.name !== 'unknown';
      if (isHere || !outcome) news.isRead(outcome);
      if (isHere) return true;
      route?.close();
      if (outcome) news.tell(outcome);
      return false;
    };
    return work.pipe(
      takeUntil(news.cut),
      filter(() => isForPage({ name: 'done' })),
      catchError((failure) => (isForPage(outcomeOf(page, failure)) ? throwError(() => failure) : EMPTY)),
      finalize(() => {
        Progress.hideProgress(page);
        news.lose();
      }),
    );
  });
}

/**
 * Something else can stand over the page as well: the customer may be asked for the key's password. That page has a name, and
 * takes over the arguments of the overlay below.
 */
function isCovered(): boolean {
  const { name, arguments: args } = Injector.get(NavigatorKey).currentState.current?.settings ?? {};
  return name === undefined && args?.isProgressDialog === true;
}

/** None when the customer didn't want to enter the key's password: then nothing was tried. */
function outcomeOf(page: Context, failure: unknown): Outcome | undefined {
  if (failure instanceof NobodyKnows) return { name: 'unknown' };
  if (failure instanceof LoginRefused) return { name: 'broken' };
  const [error] = cbrMapErrors(failure);
  const reason = error && getErrorMessage(page, { ...error, field: error.field ?? 'common' });
  return error && { name: 'failed', reason };
}
