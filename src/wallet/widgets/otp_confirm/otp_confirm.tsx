// The dialogs in which the customer proves that a phone number or an e-mail address is theirs.
import type { ComponentType } from 'preact';
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { navigatorOf } from '~/toolkit/navigator';
import type { Context } from '~/toolkit/state';
import { WalletPetitionTheme } from '~/wallet/widgets/wallet_petition_theme';
import { OtpConfirmEmail } from './otp_confirm_email';
import { OtpConfirmSms } from './otp_confirm_sms';

/** The id of the confirmation, by which the bank knows it. */
type OtpResult = { success: true; guid: string } | { success: false };

export type OtpProps = {
  /** The number or the address. */
  contact: string;
  close(result?: OtpResult): void;
};

const dialogs = { phone: OtpConfirmSms, email: OtpConfirmEmail } satisfies Record<string, ComponentType<OtpProps>>;

/** Ends with nothing when the customer leaves the dialog. The texts are those of the opener's page. */
export function confirmContact(
  opener: Context,
  type: keyof typeof dialogs,
  contact: string,
): Promise<OtpResult | undefined> {
  const Dialog = dialogs[type];
  const { dialogLayoutCode: layout = 'dialogLayout' } = CascadeTheme.of(opener, WalletPetitionTheme);
  const route = dialogRoute<OtpResult>(opener, (close) => <Dialog contact={contact} close={close} />, {
    label: 'Подтверждение',
    layout,
  });
  return navigatorOf(opener).push(route);
}
