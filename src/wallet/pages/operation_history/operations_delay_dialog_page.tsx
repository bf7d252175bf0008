// The sheet on which the customer orders history that is too old for the platform to return at once. This can take up
// to two days. A notification then leads to the history.
import type { ComponentChildren } from 'preact';
import { catchError, concatMap, defaultIfEmpty, finalize, map, type Observable, of } from 'rxjs';
import { Page } from '~/ravel_app/async_page/page';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { localDateFormat } from '~/ravel_app/date_utils/date_format';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormError } from '~/ravel_app/forms/form_error';
import { FormErrors } from '~/ravel_app/forms/form_errors';
import { Injector } from '~/ravel_app/injector/injector';
import { routeOf } from '~/toolkit/route_view';
import { dayAfter, getWalletHistorySignedXml, sendAsyncWalletHistory } from '~/wallet/core/history/wallet_history';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { getClosedAccountInfo } from '~/wallet/core/wallet/closed_wallets';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { ConsentButton } from './consent_button';
import css from './history_sheet.module.css';

/**
 * Expects the arguments "startDate" and "endDate", which are dates. Closes with true once the platform has accepted the
 * order.
 */
export class OperationsDelayDialogPage extends FormErrors(ElementsRef(Page)) {
  private readonly agreement = new FormControl(false);
  private readonly progress = new FormControl(false);

  build(): ComponentChildren {
    const text = (key: string) => this.l10n(`cbrpm_history.operationsDelayModal.${key}`);
    return (
      <div class={css.sheet}>
        <p class={css.text}>{text('text')}</p>
        <UiCheckbox control={this.agreement}>{text('checkbox')}</UiCheckbox>
        <UiErrors theme={{ hideEmpty: true }} />
        <ConsentButton agreement={this.agreement} progress={this.progress} onPressed={this.next}>
          {text('acceptBtn')}
        </ConsentButton>
      </div>
    );
  }

  private readonly next = (): void => {
    const { startDate, endDate } = this.params;
    if (!(startDate instanceof Date && endDate instanceof Date)) return;
    this.clearErrors();
    this.progress.setValue(true);
    const order = orderHistory(Injector.get(WalletState), startDate, endDate).pipe(
      finalize(() => this.progress.setValue(false)),
    );
    const next = (isAccepted: boolean) => {
      if (isAccepted) routeOf(this)?.close(true);
      else this.rejectArr([new FormError({ code: 'unmappedError', message: this.l10n('unmappedError') })]);
    };
    this.subscriptions.add(order.subscribe({ next, error: (failure) => this.rejectArr(cbrMapErrors(failure)) }));
  };
}

const { format: formatDay } = localDateFormat;

/**
 * Asks the platform to prepare the history from `start` to `end`, including both days. Emits whether the platform has
 * accepted this order.
 */
function orderHistory(wallet: WalletState, start: Date, end: Date): Observable<boolean> {
  return closedWalletsOf(wallet, start, dayAfter(end)).pipe(
    concatMap((closedWalletIds) => getWalletHistorySignedXml(wallet, dayAfter(end), start, closedWalletIds)),
    concatMap((signed) => sendAsyncWalletHistory(wallet, signed, formatDay(start), formatDay(end))),
    defaultIfEmpty(false),
  );
}

/**
 * Emits the ids of the customer's closed wallets that existed in this period. If they can't be loaded, emits an empty
 * list, so that the customer still gets the history of the current wallet.
 */
function closedWalletsOf(wallet: WalletState, start: Date, end: Date): Observable<readonly string[]> {
  return getClosedAccountInfo(wallet).pipe(
    map((wallets) =>
      wallets
        .filter(({ startDate, endDate }) => startDate && endDate && startDate <= end && endDate >= start)
        .map(({ walletId }) => walletId),
    ),
    catchError(() => of([])),
  );
}
