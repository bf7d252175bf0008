// The form of a payment that the host can also open with all fields filled in. The page of such a prefilled payment
// shows no form: it saves the payment at once, and the customer only confirms the payment.
import type { ComponentChildren } from 'preact';
import { Progress } from '~/morvel_core/progress/progress';
import type { FormError } from '~/ravel_app/forms/form_error';
import { Toast } from '~/ravel_app/toast/toast';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { routeOf } from '~/toolkit/route_view';
import type { SignedXml } from '~/wallet/core/platform/platform_document';
import { cbrMapErrors, oneError } from '~/wallet/core/platform/wallet_errors';
import { PaymentEditPage } from './edit_page';
import { popErrors, withOutEdit } from './host_opened';

export abstract class HostOpenedEditPage extends PaymentEditPage {
  /** Whether the page was opened with all fields of the payment filled in, so that no form is shown. */
  get isPrefilled(): boolean {
    return withOutEdit(this);
  }

  /** The values with which the page was opened, keyed by the document's fields. */
  protected prefilledFields(): Dictionary {
    return this.params;
  }

  override async onBeforeInit(): Promise<void> {
    if (this.isPrefilled) this.petitionInfo = { fields: this.prefilledFields() };
    await super.onBeforeInit();
    // A prefilled payment is always saved as a new document, even if the page's route contains the id of another
    // document.
    if (this.isPrefilled) this.petitionId = undefined;
  }

  override onInitPage(): void {
    super.onInitPage();
    if (!this.isPrefilled) return;
    if (this.hasWallet) this.save();
    else this.leaveWithoutWallet();
  }

  protected get hasWallet(): boolean {
    return this.wallet !== undefined;
  }

  /** Called when a prefilled payment can't be made because there is no wallet. */
  protected leaveWithoutWallet(): void {
    this.showFailure(oneError('wallet_missing', ''));
  }

  override build(): ComponentChildren {
    return this.isPrefilled ? null : super.build();
  }

  /** Only the bank checks the values of a prefilled payment, because the customer can't correct them here. */
  override validateForm(): void {
    if (!this.isPrefilled) super.validateForm();
  }

  /** Whether a progress overlay covers the page while the payment is being saved. */
  protected get showsProgressOverlay(): boolean {
    return this.isPrefilled;
  }

  protected override setBusy(isBusy: boolean): void {
    super.setBusy(isBusy);
    if (!isBusy) Progress.hideProgress(this);
    else if (this.showsProgressOverlay) Progress.showProgress(this);
  }

  protected override signArguments(): Dictionary {
    const { FROM_NATIVE, SKIP_NATIVE_EDIT, withOutEdit, channelForFinish } = this.params;
    return dictionary<unknown>({ FROM_NATIVE, SKIP_NATIVE_EDIT, withOutEdit, channelForFinish });
  }

  /**
   * If the customer returns from the confirmation of a prefilled payment, this page closes, because it has no form to
   * show.
   */
  protected override async afterSave(signedXml: SignedXml): Promise<unknown> {
    Progress.hideProgress(this);
    const failure = await super.afterSave(signedXml);
    if (this.isPrefilled && failure === undefined) routeOf(this)?.close();
    return failure;
  }

  protected override showFailure(failure: unknown): void {
    if (!this.isPrefilled) {
      super.showFailure(failure);
      return;
    }
    const errors = cbrMapErrors(failure);
    // If the host has opened the payment, the host shows the errors.
    if (errors[0] && this.params.FROM_NATIVE !== 'true') Toast.of(this).show(this.failureText(errors[0]));
    popErrors(this, errors);
  }

  protected failureText(_error: FormError): string {
    return this.l10n('toastErrorText');
  }
}
