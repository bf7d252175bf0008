// The page that installs the certificates of a pending wallet, which the bank has issued by hand.
import { NativeService } from '~/morvel_core/native_service';
import { Injector } from '~/ravel_app/injector/injector';
import { installHandIssuedCertificates } from '~/wallet/core/certificates/hand_issue';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { WalletKeysPage } from './wallet_keys_page';

export class HandIssuePage extends WalletKeysPage {
  override get waitingText(): string {
    return this.l10n('hand_issue_certificate.installPageProgressText');
  }

  onInitPage(): void {
    this.setTitle(this.l10n('hand_issue_certificate.installPageTitle'));
    const show = (digest: string) => {
      this.resolveWalletOpened(Injector.get(WalletState).identity.getRegisterWalletStatus());
      this.showResult(digest);
    };
    this.makeKeys(installHandIssuedCertificates).subscribe({ next: show, error: this.refuse });
  }

  /** Closes the page, on which the customer can do nothing more. The host shows the reason for the failure. */
  private readonly refuse = (failure: unknown): void => {
    const text = this.reasonOf(failure);
    if (text) Injector.get(NativeService).callMethod('errorToast', { text });
    this.leave();
  };
}
