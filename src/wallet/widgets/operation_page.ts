// What the pages share on which the customer agrees to an operation on the wallet itself, and has it done.
import { finalize, type Observable } from 'rxjs';
import { NativeService } from '~/morvel_core/native_service';
import type { OnSending } from '~/morvel_core/waiting/ask_again';
import { remind, underWay } from '~/morvel_widgets/outcomes/under_way';
import type { Undertaking } from '~/morvel_widgets/outcomes/undertakings';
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
import { carryOut, type Work } from './carry_out';

/** Back to the bank's own screens. */
export const leaveToHost = () => Injector.get(NativeService).popToNative();

export abstract class OperationPage extends BLoC(FormErrors(ElementsRef(Page))) {
  readonly consent = new FormControl(false);
  readonly busy = new FormControl(false);

  /** The operation is done when this gives a value. */
  abstract run(wallet: WalletState, onSending: OnSending): Observable<unknown>;
  abstract showResult(): void;
  /** Unless this setting is true, a success leads straight back to the host. */
  abstract readonly successSetting: Flag | undefined;
  /** What `run` has the bank do; nothing when it only leads on. */
  abstract readonly undertaking: Undertaking | undefined;

  override didChangeDependencies(): void {
    super.didChangeDependencies();
    remind(this.undertaking?.changes);
  }

  /** Nothing while the same thing is being changed already, or may have been in a way that would cost twice. */
  get accept(): (() => void) | undefined {
    const { changes } = this.undertaking ?? {};
    return changes && !this.busy.value && underWay(changes) ? undefined : this.start;
  }

  protected readonly start = (): void => {
    if (!this.validate()) return;
    this.busy.setValue(true);
    const { undertaking } = this;
    const run: Work<unknown> = (wallet, onSending) => this.run(wallet, onSending);
    (undertaking ? carryOut(this, undertaking, run) : run(Injector.get(WalletState), () => {}))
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
