// The form of a payment that the host can also open with all fields filled in. Such a payment shows no form: it is
// saved as received, and the customer only confirms it.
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
  /** Whether the payment was received with its fields filled in, so that no form is shown. */
  get isPrefilled(): boolean {
    return withOutEdit(this);
  }

  /** The received values, keyed by the document's fields. */
  protected prefilledFields(): Dictionary {
    return this.params;
  }

  override async onBeforeInit(): Promise<void> {
    if (this.isPrefilled) this.petitionInfo = { fields: this.prefilledFields() };
    await super.onBeforeInit();
    // A received payment is always a new document, even if the page was opened with the id of another document.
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

  /** Called when a received payment can't be made because there is no wallet. */
  protected leaveWithoutWallet(): void {
    this.showFailure(oneError('wallet_missing', ''));
  }

  override build(): ComponentChildren {
    return this.isPrefilled ? null : super.build();
  }

  /** Received values are checked by the bank, because the customer can't correct them here. */
  override validateForm(): void {
    if (!this.isPrefilled) super.validateForm();
  }

  /** Whether a progress overlay covers the page while the payment is being saved. */
  protected get isCovered(): boolean {
    return this.isPrefilled;
  }

  protected override setBusy(isBusy: boolean): void {
    super.setBusy(isBusy);
    if (!isBusy) Progress.hideProgress(this);
    else if (this.isCovered) Progress.showProgress(this);
  }

  protected override signArguments(): Dictionary {
    const { FROM_NATIVE, SKIP_NATIVE_EDIT, withOutEdit, channelForFinish } = this.params;
    return dictionary<unknown>({ FROM_NATIVE, SKIP_NATIVE_EDIT, withOutEdit, channelForFinish });
  }

  /** A page without a form has nothing to show when the customer returns from the confirmation, so it closes. */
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
