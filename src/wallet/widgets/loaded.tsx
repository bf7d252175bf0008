// What pages show of data that they have to ask for: the wait, then the data, or that it can't be had. The customer can
// then ask for it again.
import type { ComponentChildren, RenderableProps } from 'preact';
import { catchError, defaultIfEmpty, defer, EMPTY, type Observable, type ObservableInput, Subscription } from 'rxjs';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { type EventCode, EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { logFailure } from '~/toolkit/log_failure';
import { State } from '~/toolkit/state';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import css from './loaded.module.css';

type Props<T> = {
  /** Asks for the data, for the customer who sees them. */
  load(wallet: WalletState): ObservableInput<T>;
  builder(value: T): ComponentChildren;
  /** The event after which the data are loaded anew. */
  event?: EventCode;
};

/** `<Loaded load={getRestrictions} builder={(restrictions) => …} />` */
export class Loaded<T extends object> extends UnSubscriber(State) {
  declare readonly props: RenderableProps<Props<T>>;
  private value: T | undefined;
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
    return this.value ? this.props.builder(this.value) : <LoadFailure onRetry={this.load} />;
  }

  private readonly load = (): void => {
    this.running.unsubscribe();
    this.isLoading = true;
    this.redraw();
    this.running = orNothing(defer(() => this.props.load(Injector.get(WalletState)))).subscribe((value) => {
      this.value = value;
      this.isLoading = false;
      this.redraw();
    });
    this.subscriptions.add(this.running);
  };
}

/** Gives nothing in place of a failure, and when a request ends without a value. */
export function orNothing<T>(request: Observable<T>): Observable<T | undefined> {
  return request.pipe(
    catchError((error) => {
      logFailure('A request failed', error);
      return EMPTY;
    }),
    defaultIfEmpty(undefined),
  );
}

/** For elements that show the rest in their own way. */
export class LoadFailure extends L10n(State<{ onRetry(): void }>) {
  build(): ComponentChildren {
    return (
      <div class={css.failure}>
        <p role="alert">{this.l10n('unmappedError')}</p>
        <UiButton variant="light" onPressed={this.props.onRetry}>
          {this.l10n('productSelect.update')}
        </UiButton>
      </div>
    );
  }
}
