// The customer's phone numbers and e-mail addresses on the platform. Each change saves the whole lists: one that begins
// with older lists would undo the last.
import { Injector } from '~/ravel_app/injector/injector';
import { SignedLately } from '~/wallet/core/platform/signed_lately';
import type { RegistrationData } from '~/wallet/core/wallet/registration_data';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import type { ContactType } from './contact_change';

export type Contacts = Readonly<Record<ContactType, readonly string[]>>;

/** What `underWay` calls the contacts. */
export const contactsName = 'the contacts';

const signed = new SignedLately<Contacts>();

/** From now on these count, also on pages that are open, until the platform has had time to take them over. */
export const keepSigned = (wallet: WalletState, contacts: Contacts): void =>
  signed.keep(wallet, contactsName, contacts);

/** `readAt` says when the platform told these data. */
export const contactsOf = ({ phones = [], emails = [] }: RegistrationData, readAt: number): Contacts =>
  signed.find(Injector.get(WalletState), contactsName, readAt) ?? { phone: phones, email: emails };
