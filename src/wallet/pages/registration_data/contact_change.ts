// Describes the change of one phone number or e-mail address. The page with the customer's data passes this description
// to the sheet on which the customer makes the change.
import type { Observable } from 'rxjs';
import { ShownPhone } from '~/ravel_app/controls/masks/display_formatters';
import { Injector } from '~/ravel_app/injector/injector';

export type ContactType = 'phone' | 'email';

export type Change = {
  readonly type: ContactType;
  readonly action: 'add' | 'edit' | 'delete';
  /** The current number or address. Empty if the customer adds a new one. */
  readonly value: string;
};

export type ContactChange = Change & {
  /** Whether `value` is the customer's only phone number on the platform. */
  readonly isLastPhone: boolean;
  /**
   * Makes the change. Emits true if it is made, and false if the customer has closed a dialog. Fails if a request fails
   * or the contact can't be verified.
   */
  save(entered: string): Observable<boolean>;
};

export function shownContact(type: ContactType, value: string): string {
  return type === 'phone' ? Injector.get(ShownPhone)(value, { maskPhone: false }) : value;
}
