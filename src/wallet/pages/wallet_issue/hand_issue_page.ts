// The page that installs the wallet's certificates if the bank has issued them by hand, some time after the request.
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
    this.makeKeys(installHandIssuedCertificates).subscribe({ next: show, error: this.fail });
  }

  /** Returns the customer to the host, which shows the reason for the failure. */
  private readonly fail = (failure: unknown): void => {
    const text = this.reasonOf(failure);
    if (text) Injector.get(NativeService).callMethod('errorToast', { text });
    this.leave();
  };
}
