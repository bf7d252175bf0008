// What the bank can change in the look of documents and of the pages that manage the wallet.
import type { CSSProperties } from 'preact';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const WalletPetitionTheme = defineTheme('WalletPetitionTheme', {
  /** Between the buttons of warnings; that of all buttons when unset. */
  buttonsSpacing: px<number>(),
  /** For the button that picks a payee from the phone's contacts. */
  personIconColor: cssValue<string>(),
  /** Within the choice of a day of the month. */
  uiSelectPadding: cssValue<string>(),
  /** For the titles in sheets and on warnings. */
  titleStyle: data<CSSProperties>(),
  /** A layout of the application for the dialogs that prove a phone number or an address. */
  dialogLayoutCode: data<string>(),
  /** A merchant finds the return of a payment on a tab of its own, not under the payment's details. */
  wrapHistoryViewInTabs: data<boolean>(),
  // The page on which customers change their phones and addresses.
  textStyle: data<CSSProperties>(),
  regDataIconColor: cssValue<string>(),
  /** Icons by name, for pages of the application's own; the wallet's take what `registerIcons` has. */
  regDataIcons: data<Readonly<Record<string, string | null>>>(),
  regDataAddRowIconDecoration: data<CSSProperties>(),
  regDataAddRowIconHeight: px(24),
  regDataAddRowIconWidth: px(24),
  /** Whether a plus stands before the texts that add something. */
  regDataAddRowShowIcon: data(true),
  regDataAddRowAlignment: cssValue<'left' | 'center' | 'right'>('left'),
  regDataDeleteTextColor: cssValue<string>(),
  regDataDeleteTextBgColor: cssValue<string>(),
});
export type WalletPetitionTheme = SettingsOf<typeof WalletPetitionTheme>;
