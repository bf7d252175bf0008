// Describes the change of one phone number or e-mail address. The page passes it to the sheet on which the customer
// makes the change.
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
  /** Whether the customer has no other phone number on the platform. */
  readonly isLastPhone: boolean;
  /** Emits whether the change was made. */
  save(entered: string): Observable<boolean>;
};

export function shownContact(type: ContactType, value: string): string {
  return type === 'phone' ? Injector.get(ShownPhone)(value, { maskPhone: false }) : value;
}
