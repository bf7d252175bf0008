// Theme of documents and of the pages on which the customer manages the wallet.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const WalletPetitionTheme = defineTheme('WalletPetitionTheme', {
  /**
   * Space between the buttons on the pages of transfer registries, on pages where the customer agrees to an operation,
   * and in the dialog that confirms a phone number. Defaults to the spacing of `UiButtonsTheme`.
   */
  buttonsSpacing: px<number>(),
  /** The color of the button that picks a payee from the phone's contacts. */
  personIconColor: cssValue<string>(),
  /** Padding of the field in which the customer selects a day of the month. */
  uiSelectPadding: cssValue<string>(),
  /** Style of the titles in fraud warnings and on pages on which the customer agrees to an operation. */
  titleStyle: data<CSSProperties>(),
  /** The name of the layout for the dialogs that confirm a phone number or an e-mail address. */
  dialogLayoutCode: data<string>(),
  /**
   * Whether a payment to a merchant has a separate tab on which the merchant can refund it. By default the refund is a
   * button below the payment's details.
   */
  wrapHistoryViewInTabs: data<boolean>(),
  // The settings below are for the page on which customers change their phone numbers and e-mail addresses.
  textStyle: data<CSSProperties>(),
  regDataIconColor: cssValue<string>(),
  /**
   * Icons by name. Only pages of the application can use them: the wallet's pages use the icons from `registerIcons`.
   */
  regDataIcons: data<Readonly<Record<string, string | null>>>(),
  regDataAddRowIconDecoration: data<CSSProperties>(),
  regDataAddRowIconHeight: px(24),
  regDataAddRowIconWidth: px(24),
  /** Whether the buttons that add a phone number or an e-mail address have a plus icon. */
  regDataAddRowShowIcon: data(true),
  regDataAddRowAlignment: cssValue<'left' | 'center' | 'right'>('left'),
  regDataDeleteTextColor: cssValue<string>(),
  regDataDeleteTextBgColor: cssValue<string>(),
});
export type WalletPetitionTheme = SettingsOf<typeof WalletPetitionTheme>;
