// The page on which the customer orders a statement of the wallet's balance on a certain day.
import type { ComponentChildren } from 'preact';
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { PetitionField } from '~/morvel_core/petitions/petition_field';
import { InputBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormControl } from '~/ravel_app/forms/form_control';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { firstDay } from '~/wallet/core/history/first_day';
import { WalletBlock } from '~/wallet/widgets/payment_fields';
import { OrderPage } from './order_page';

export class BalancePage extends OrderPage {
  private readonly reportingDate = new PetitionField('reportingDate', 'date', new Date());
  private readonly minDate = new FormControl(firstDay());
  private readonly maxDate = new FormControl(new Date());

  buildFields(): ComponentChildren {
    const { l10n, wallet, reportingDate, minDate, maxDate } = this;
    return (
      <>
        <WalletBlock wallet={wallet} name="account" />
        <InputBlock label={l10n('reportingDate')}>
          <UiDateRange name="reportingDate" control={reportingDate} minDate={minDate} maxDate={maxDate} />
        </InputBlock>
      </>
    );
  }

  override validateForm(): void {
    if (!this.wallet?.id) this.reject({ code: 'nullable', field: 'account' });
    if (!this.reportingDate.value) this.reject({ code: 'nullable', field: 'reportingDate' });
  }

  override serializeFields(): Dictionary {
    return dictionary(super.serializeFields(), { walletId: this.wallet?.id });
  }
}
