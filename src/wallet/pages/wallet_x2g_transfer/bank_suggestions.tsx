// The banks that the customer can choose from while typing a BIC.
import type { ComponentChildren } from 'preact';
import type { Observable } from 'rxjs';
import { UiAutocomplete } from '~/ravel_app/controls/ui_autocomplete/ui_autocomplete';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';

export type WalletBankInfoDto = { readonly bic: string; readonly name: string };
/** Provided by an application that knows the banks. Without it nothing is suggested. */
export abstract class WalletBankInfoService {
  abstract search(text: string): Observable<readonly WalletBankInfoDto[]>;
}

/** Around the input of the BIC. */
export function BankSuggestions({ control, children }: { control: FormControl<string>; children: ComponentChildren }) {
  const banks = Injector.find(WalletBankInfoService);
  if (!banks) return <>{children}</>;
  return (
    <UiAutocomplete
      control={control}
      search={(text) => banks.search(text)}
      suggestionBuilder={({ bic, name }) => `${bic} ${name}`}
      onSelected={({ bic }) => control.setValue(bic)}
    >
      {children}
    </UiAutocomplete>
  );
}
