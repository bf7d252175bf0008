// Suggests banks while the customer types a BIC.
import type { ComponentChildren } from 'preact';
import type { Observable } from 'rxjs';
import { UiAutocomplete } from '~/ravel_app/controls/ui_autocomplete/ui_autocomplete';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';

export type WalletBankInfoDto = { readonly bic: string; readonly name: string };
/** An application with a list of banks can provide this service. Otherwise there are no suggestions. */
export abstract class WalletBankInfoService {
  abstract search(text: string): Observable<readonly WalletBankInfoDto[]>;
}

/** Wraps the input for the BIC. */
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
