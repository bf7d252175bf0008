// The customer's phone numbers and e-mail addresses on the platform. Each change saves the whole lists: one that begins
// with older lists would undo the last.
import { CustomerCache } from '~/morvel_core/caches/customer_cache';
import { patience } from '~/morvel_core/waiting/ask_again';
import { Injector } from '~/ravel_app/injector/injector';
import type { RegistrationData } from '~/wallet/core/wallet/registration_data';
import type { ContactType } from './contact_change';

export type Contacts = Readonly<Record<ContactType, readonly string[]>>;

/** What `underWay` and the cache call the contacts. */
export const contactsName = 'the contacts';

/** From now on these count, also on pages that are open, until the platform has had time to take them over. */
export function keepSigned(contacts: Contacts): void {
  Injector.get(CustomerCache).set(contactsName, { contacts, until: Date.now() + patience.signature });
}

/** `readAt` says when the platform told these data. */
export function contactsOf({ phones = [], emails = [] }: RegistrationData, readAt: number): Contacts {
  const signed = Injector.get(CustomerCache).get(contactsName) as { contacts: Contacts; until: number } | undefined;
  return signed && readAt < signed.until ? signed.contacts : { phone: phones, email: emails };
}
