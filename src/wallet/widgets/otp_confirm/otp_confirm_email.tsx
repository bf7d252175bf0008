// Confirms an e-mail address. The dialog waits until the customer has opened the link that was sent to this address.
import type { ComponentChildren } from 'preact';
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import css from '~/morvel_widgets/confirm_doc/confirm_doc.module.css';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiButtons } from '~/ravel_app/controls/ui_button/ui_buttons';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import { steps } from '~/wallet/core/platform/steps';
import { emailVerdict, sendEmailLink } from '~/wallet/core/wallet/contact_confirmation';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import type { OtpProps } from './otp_confirm';

export class OtpConfirmEmail extends UnSubscriber(L10n(OnInitPage(State<OtpProps>))) {
  private isSent = false;
  /** Why the address wasn't confirmed. Empty until the bank has decided. */
  private reasons: readonly string[] = [];

  onInitPage(): void {
    const { contact, close } = this.props;
    const wallet = Injector.get(WalletState);
    const confirmation = steps(async (step) => {
      const guid = await step(sendEmailLink(wallet, contact));
      this.isSent = true;
      this.redraw();
      return { guid, ...(await step(emailVerdict(wallet, guid))) };
    });
    this.subscriptions.add(
      confirmation.subscribe({
        next: ({ success, guid, errors }) => {
          if (success) close({ success, guid });
          else if (errors.length === 0) close({ success: false });
          this.reasons = errors;
          this.redraw();
        },
        error: () => close({ success: false }),
      }),
    );
  }

  build(): ComponentChildren {
    if (!this.isSent) return <StandardProgress />;
    const text = (key: string) => this.l10n(`wallet_otp_confirm.email.${key}`);
    return (
      <div class={css.confirm}>
        <h1>{text('title')}</h1>
        <p>{text('message')}</p>
        {this.reasons.length > 0 ? (
          <UiErrors errors={[this.reasons.join('\n')]} variant="center_error" />
        ) : (
          <StandardProgress />
        )}
        <UiButtons variant="ui_buttons_mobile">
          <UiButton variant="light" onPressed={() => this.props.close()}>
            {text('btnCancel')}
          </UiButton>
        </UiButtons>
      </div>
    );
  }
}
