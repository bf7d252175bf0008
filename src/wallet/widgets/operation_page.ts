// Base class of pages on which the customer agrees to an operation and then starts it, such as closing the wallet.
import { finalize, type Observable } from 'rxjs';
import { NativeService } from '~/morvel_core/native_service';
import type { OnSending } from '~/morvel_core/waiting/poll';
import { pendingState, showPendingCard } from '~/morvel_widgets/outcomes/pending_changes';
import type { Submission } from '~/morvel_widgets/outcomes/submissions';
import { BLoC } from '~/ravel_app/async_page/bloc';
import { Page } from '~/ravel_app/async_page/page';
import { type Flag, isOn } from '~/ravel_app/config/config';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormErrors } from '~/ravel_app/forms/form_errors';
import { Injector } from '~/ravel_app/injector/injector';
import { routeOf } from '~/toolkit/route_view';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { submit, type Work } from './submit';

/** Returns the customer to the host's own screens. */
export const leaveToHost = () => Injector.get(NativeService).popToNative();

export abstract class OperationPage extends BLoC(FormErrors(ElementsRef(Page))) {
  readonly consent = new FormControl(false);
  readonly busy = new FormControl(false);

  /** Runs the operation. When the observable emits, the operation has succeeded. */
  abstract run(wallet: WalletState, onSending: OnSending): Observable<unknown>;
  abstract showResult(): void;
  /**
   * The setting that controls whether the page shows a success. If the setting is off, the customer returns to the host
   * right after a success. If undefined, the page always shows a success.
   */
  abstract readonly successSetting: Flag | undefined;
  /** The operation that `run` starts at the bank. Undefined if `run` only opens other pages. */
  abstract readonly submission: Submission | undefined;

  override didChangeDependencies(): void {
    super.didChangeDependencies();
    showPendingCard(this.submission?.changes);
  }

  /**
   * The handler of the accept button. Undefined, which disables the button, while another operation is changing the
   * same thing, or if a second attempt could make the customer pay twice.
   */
  get accept(): (() => void) | undefined {
    const { changes } = this.submission ?? {};
    return changes && !this.busy.value && pendingState(changes) ? undefined : this.start;
  }

  protected readonly start = (): void => {
    if (!this.validate()) return;
    this.busy.setValue(true);
    const { submission } = this;
    const run: Work<unknown> = (wallet, onSending) => this.run(wallet, onSending);
    (submission ? submit(this, submission, run) : run(Injector.get(WalletState), () => {}))
      .pipe(finalize(() => this.busy.setValue(false)))
      .subscribe({ next: () => this.succeed(), error: (failure) => this.showFailure(failure) });
  };

  protected showFailure(failure: unknown): void {
    this.rejectArr(cbrMapErrors(failure));
  }

  private succeed(): void {
    const { successSetting } = this;
    if (!routeOf(this)?.owner) return;
    if (successSetting && !isOn(successSetting)) leaveToHost();
    else this.showResult();
  }
}
