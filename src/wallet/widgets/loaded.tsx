// Loads data and shows it on a page. Shows a spinner while loading. If loading fails, shows a message and a retry
// button.
import type { ComponentChildren, RenderableProps } from 'preact';
import { catchError, defaultIfEmpty, defer, map, type Observable, type ObservableInput, of, Subscription } from 'rxjs';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { type EventCode, EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { getErrorMessage } from '~/ravel_app/localization/error_message';
import { L10n } from '~/ravel_app/localization/l10n';
import { logFailure } from '~/toolkit/log_failure';
import { State } from '~/toolkit/state';
import { reasonOf } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import css from './loaded.module.css';

type Props<T> = {
  /** Requests the data of the customer to whom the wallet belongs. */
  load(wallet: WalletState): ObservableInput<T>;
  builder(value: T): ComponentChildren;
  /** The event after which the data is loaded again. */
  event?: EventCode;
};

/** `<Loaded load={getRestrictions} builder={(restrictions) => …} />` */
export class Loaded<T extends object> extends UnSubscriber(State) {
  declare readonly props: RenderableProps<Props<T>>;
  private reply: Reply<T> = {};
  private isLoading = true;
  private running = Subscription.EMPTY;

  override initState(): void {
    super.initState();
    this.load();
    const { event } = this.props;
    if (event) this.subscriptions.add(Injector.get(EventService).getEvent(event).subscribe(this.load));
  }

  build(): ComponentChildren {
    if (this.isLoading) return <Spinner />;
    const { value, failure } = this.reply;
    return value ? this.props.builder(value) : <LoadFailure failure={failure} onRetry={this.load} />;
  }

  private readonly load = (): void => {
    this.running.unsubscribe();
    this.isLoading = true;
    this.redraw();
    this.running = toReply(defer(() => this.props.load(Injector.get(WalletState)))).subscribe((reply) => {
      this.reply = reply;
      this.isLoading = false;
      this.redraw();
    });
    this.subscriptions.add(this.running);
  };
}

/** The result of a request. Both fields are missing if the request completed without a value. */
export type Reply<T> = { readonly value?: T; readonly failure?: unknown };

/** Emits a failure as a normal value, so that `LoadFailure` can show the reason. */
export function toReply<T>(request: Observable<T>): Observable<Reply<T>> {
  return request.pipe(
    map((value): Reply<T> => ({ value })),
    catchError((failure) => {
      logFailure('The data of a page could not be loaded', failure);
      return of({ failure });
    }),
    defaultIfEmpty({}),
  );
}

/** Emits undefined if the request fails or completes without a value. */
export function valueOrUndefined<T>(request: Observable<T>): Observable<T | undefined> {
  return toReply(request).pipe(map(({ value }) => value));
}

/** Shows the reason for a failure, if it is known, and a retry button. Can also be used without `Loaded`. */
export class LoadFailure extends L10n(State<{ failure: unknown; onRetry(): void }>) {
  build(): ComponentChildren {
    const reason = reasonOf(this.props.failure);
    return (
      <div class={css.failure}>
        <p role="alert">
          {reason ? getErrorMessage(this, { ...reason, field: 'common' }) : this.l10n('unmappedError')}
        </p>
        <UiButton variant="light" onPressed={this.props.onRetry}>
          {this.l10n('productSelect.update')}
        </UiButton>
      </div>
    );
  }
}
