// The form of a payment that the host can also open with everything filled in. Then no form is shown: the payment is
// saved as it was handed over, and the customer only confirms it.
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
  /** Whether it was filled in elsewhere, and no form is shown. */
  get isHandedOver(): boolean {
    return withOutEdit(this);
  }

  /** What the host has filled in, by the document's fields. */
  protected handedFields(): Dictionary {
    return this.params;
  }

  override async onBeforeInit(): Promise<void> {
    if (this.isHandedOver) this.petitionInfo = { fields: this.handedFields() };
    await super.onBeforeInit();
    // What the host hands over is a new document, by whatever name the page was opened.
    if (this.isHandedOver) this.petitionId = undefined;
  }

  override onInitPage(): void {
    super.onInitPage();
    if (!this.isHandedOver) return;
    if (this.hasWallet) this.save();
    else this.leaveWithoutWallet();
  }

  protected get hasWallet(): boolean {
    return this.wallet !== undefined;
  }

  /** There is nothing to pay from, and nothing to save. */
  protected leaveWithoutWallet(): void {
    this.showFailure(oneError('wallet_missing', ''));
  }

  override build(): ComponentChildren {
    return this.isHandedOver ? null : super.build();
  }

  /** What the host has filled in is for the bank to judge. */
  override validateForm(): void {
    if (!this.isHandedOver) super.validateForm();
  }

  /** Whether the progress overlay is up while the payment is on its way to the page where it is confirmed. */
  protected get isCovered(): boolean {
    return this.isHandedOver;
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

  /** There is nothing to come back to on a page without a form. */
  protected override async afterSave(signedXml: SignedXml): Promise<unknown> {
    Progress.hideProgress(this);
    const failure = await super.afterSave(signedXml);
    if (this.isHandedOver && failure === undefined) routeOf(this)?.close();
    return failure;
  }

  protected override showFailure(failure: unknown): void {
    if (!this.isHandedOver) {
      super.showFailure(failure);
      return;
    }
    const errors = cbrMapErrors(failure);
    // A host that hears the errors shows them itself.
    if (errors[0] && this.params.FROM_NATIVE !== 'true') Toast.of(this).show(this.failureText(errors[0]));
    popErrors(this, errors);
  }

  protected failureText(_error: FormError): string {
    return this.l10n('toastErrorText');
  }
}
