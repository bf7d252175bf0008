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

/** The id of the confirmation, by which the bank knows it. */
type OtpResult = { success: true; guid: string } | { success: false };

export type OtpProps = {
  /** The number or the address. */
  contact: string;
  close(result?: OtpResult): void;
};

/** Each has a flag among its route's arguments, which tells it from other dialogs. */
const dialogs = {
  phone: { Dialog: OtpConfirmSms, flag: 'isOtpConfirmSmsDialog' },
  email: { Dialog: OtpConfirmEmail, flag: 'isOtpConfirmEmailDialog' },
} satisfies Record<string, { Dialog: ComponentType<OtpProps>; flag: string }>;

/** Ends with nothing when the customer leaves the dialog. The texts are those of the opener's page. */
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
