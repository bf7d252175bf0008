// The form of a transfer that is made every month, on a chosen day or on the last one.
import type { ComponentChildren } from 'preact';
import { type Subscription, startWith } from 'rxjs';
import { PetitionField } from '~/morvel_core/petitions/petition_field';
import { InputBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { UiSelect } from '~/ravel_app/controls/ui_select/ui_select';
import { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { logNavigationFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import { WalletPetitionTheme } from '~/wallet/widgets/wallet_petition_theme';
import { dayText } from './day_text';
import { PlannedTransferEditPage } from './edit_page';

/** The days that can be chosen. "0" is the last day of the month. */
const daysOfMonth = Array.from({ length: 32 }, (_, day) => String(day));
/** Days that some months lack, and the last day, whose date depends on the month. */
const variableDays = ['0', '29', '30', '31'];

export class PeriodicTransferEditPage extends PlannedTransferEditPage {
  readonly newDateField = 'newDayOfMonth';
  readonly dayOfMonth = new PetitionField('dayOfMonth');
  private readonly daysOfMonth = new FormControl(daysOfMonth);

  get when(): string | undefined {
    return this.dayOfMonth.value;
  }

  /**
   * Explains a chosen day that some months lack. If the bank has no document for the auto-payment, also explains its
   * present day when the form opens.
   */
  protected watchWhen(): Subscription {
    const initialDay = this.data.createExisting === true ? this.when : undefined;
    return this.dayOfMonth.valueChanges.pipe(startWith(initialDay)).subscribe(this.explainDay);
  }

  buildWhen(): ComponentChildren {
    const { l10n } = this;
    const { uiSelectPadding: padding = '12px 16px' } = CascadeTheme.of(this, WalletPetitionTheme);
    return (
      <InputBlock label={l10n('dayOfMonth')}>
        <UiSelect
          name="dayOfMonth"
          control={this.dayOfMonth}
          items={this.daysOfMonth}
          textResolver={(day) => dayText(day, l10n) ?? l10n('empty')}
          theme={{ padding }}
        />
      </InputBlock>
    );
  }

  validateWhen(): void {
    if (!this.when) this.reject({ code: 'nullable', field: 'dayOfMonth' });
  }

  override serializeFields(): Dictionary {
    return dictionary<unknown>(super.serializeFields(), { endOfMonth: this.when === '0' });
  }

  private readonly explainDay = (day?: string): void => {
    if (day && variableDays.includes(day)) {
      navigatorOf(this).pushNamed('cbr_pm/periodic_time_warning').catch(logNavigationFailure);
    }
  };
}
