// The dialogs in which the customer proves that a phone number or an e-mail address is theirs.
import type { ComponentType } from 'preact';
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { dictionary } from '~/toolkit/dictionary';
import { navigatorOf } from '~/toolkit/navigator';
import type { Context } from '~/toolkit/state';
import { WalletPetitionTheme } from '~/wallet/widgets/wallet_petition_theme';
import css from './otp_confirm.module.css';
import { OtpConfirmEmail } from './otp_confirm_email';
import { OtpConfirmSms } from './otp_confirm_sms';

/** `guid` is the bank's id of this confirmation. */
type OtpResult = { success: true; guid: string } | { success: false };

export type OtpProps = {
  /** The phone number or the e-mail address. */
  contact: string;
  close(result?: OtpResult): void;
};

/** `flag` is an argument of the dialog's route by which other code can recognize the dialog. */
const dialogs = {
  phone: { Dialog: OtpConfirmSms, flag: 'isOtpConfirmSmsDialog' },
  email: { Dialog: OtpConfirmEmail, flag: 'isOtpConfirmEmailDialog' },
} satisfies Record<string, { Dialog: ComponentType<OtpProps>; flag: string }>;

/**
 * Opens the dialog. Resolves with its result, or with undefined if the customer closes the dialog. `opener` is an
 * element of the page that has the dialog's texts.
 */
export function confirmContact(
  opener: Context,
  type: keyof typeof dialogs,
  contact: string,
): Promise<OtpResult | undefined> {
  const { Dialog, flag } = dialogs[type];
  const { dialogLayoutCode: layout = 'dialogLayout' } = CascadeTheme.of(opener, WalletPetitionTheme);
  const route = dialogRoute<OtpResult>(
    opener,
    (close) => (
      <div class={css.dialog}>
        <Dialog contact={contact} close={close} />
      </div>
    ),
    { label: 'Подтверждение', layout, arguments: dictionary({ [flag]: true }) },
  );
  return navigatorOf(opener).push(route);
}
