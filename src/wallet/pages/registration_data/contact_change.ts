// A change of one phone number or e-mail address, on its way from the page to the sheet where the customer makes it.
import type { Observable } from 'rxjs';
import { ShownPhone } from '~/ravel_app/controls/masks/display_formatters';
import { Injector } from '~/ravel_app/injector/injector';

export type ContactType = 'phone' | 'email';

export type Change = {
  readonly type: ContactType;
  readonly action: 'add' | 'edit' | 'delete';
  /** The number or address as it is now; empty for a new one. */
  readonly value: string;
};

export type ContactChange = Change & {
  /** The customer has no other phone number there. */
  readonly isLastPhone: boolean;
  /** Gives whether the change is made. */
  save(entered: string): Observable<boolean>;
};

export function shownContact(type: ContactType, value: string): string {
  return type === 'phone' ? Injector.get(ShownPhone)(value, { maskPhone: false }) : value;
}
