// The details of a registry and of the payments in it.
import type { ComponentChildren } from 'preact';
import { CollapsedBlock, ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { CollapseTitle } from '~/ravel_app/controls/collapse/collapse_title';
import { SeparatedGroup } from '~/ravel_app/controls/grouped_list/separated_group';
import { dateTimeToShortText } from '~/ravel_app/date_utils/date_format';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import type { TransferInformation, TransferRegistryDto } from '~/wallet/core/payments/transfer_registries';
import { type ViewRow, viewRows } from '~/wallet/widgets/view_rows/view_rows';
import css from './registry_pages.module.css';

const minute = (date?: Date) => date && dateTimeToShortText.format(date);

const created: ViewRow<TransferRegistryDto> = {
  label: 'dateCreated',
  value: ({ dateCreated }) => minute(dateCreated),
  optional: true,
};
const total: ViewRow<TransferRegistryDto> = { label: 'amount', field: 'totalAmount', as: 'amount', optional: true };
const rest: readonly ViewRow<TransferRegistryDto>[] = [
  { label: 'type', otherwise: 'B2C' },
  { label: 'payerWalletId', optional: true },
  { label: 'payerWalletAccountNumber', optional: true },
  { label: 'purpose', optional: true },
  { label: 'incomeCode', optional: true },
  { label: 'priority', optional: true },
  { label: 'intermediaryId', optional: true },
];
const uploadRows = [created, total, ...rest];
const allRows: readonly ViewRow<TransferRegistryDto>[] = [
  { label: 'state', names: 'state', optional: true },
  created,
  { label: 'settlementDate', value: ({ settlementDate }) => minute(settlementDate), optional: true },
  total,
  { label: 'executedAmount', as: 'amount', optional: true },
  ...rest,
];

const fullName = ({ payeeLastName, payeeFirstName, payeeMiddleName }: TransferInformation) =>
  [payeeLastName, payeeFirstName, payeeMiddleName].filter(Boolean).join(' ');

const numberRows: readonly ViewRow<TransferInformation>[] = [
  { label: 'number', optional: true },
  { label: 'operationId', optional: true },
];
const paymentRows: readonly ViewRow<TransferInformation>[] = [
  { label: 'transferAmount', field: 'amount', as: 'amount', optional: true },
  { label: 'collectedAmount', as: 'amount', optional: true },
  { label: 'payeeWalletAccountNumber', optional: true },
  { label: 'payeeInn', optional: true },
  { label: 'payeeFio', value: fullName, optional: true },
  { label: 'transferPurpose', field: 'purpose', optional: true },
];
const uploadTransferRows = [...numberRows, ...paymentRows];
const allTransferRows: readonly ViewRow<TransferInformation>[] = [
  ...numberRows,
  { label: 'state', field: 'status', names: 'state', optional: true },
  ...paymentRows,
  { label: 'statusReasonCode', optional: true },
  { label: 'reasonAnnotation', optional: true },
  { label: 'detailedAnnotation', optional: true },
];

type Props = {
  registry: TransferRegistryDto;
  /** Whether to show how far the bank has processed the registry. */
  withState: boolean;
};

/** Must be placed in a `FormDocumentScaffold`. */
export class RegistryRows extends L10n(State<Props>) {
  private readonly expanded = new FormControl(false);

  build(): ComponentChildren {
    const { registry, withState } = this.props;
    const { transferInformation: transfers } = registry;
    return (
      <>
        {viewRows(this, withState ? allRows : uploadRows, registry, ['details.'])}
        <CollapsedBlock control={this.expanded} header={this.header()}>
          <Transfers transfers={transfers} rows={withState ? allTransferRows : uploadTransferRows} />
        </CollapsedBlock>
        <ViewBlock columnSpan={2} label={this.l10n('details.transferCount')} value={transfers.length} />
      </>
    );
  }

  private header(): ComponentChildren {
    const header = (open: boolean) => (
      <>
        {this.l10n('details.transferInformation')}
        <Icon class={css.arrow} name={open ? 'arrow_up' : 'arrow_down'} size={17} />
      </>
    );
    const theme = { padding: '0', textSize: 16, fontWeight: 500 };
    return <CollapseTitle expanded={this.expanded} theme={theme} builder={header} />;
  }
}

type TransfersProps = { transfers: readonly TransferInformation[]; rows: readonly ViewRow<TransferInformation>[] };

class Transfers extends L10n(State<TransfersProps>) {
  build(): ComponentChildren {
    const { transfers, rows } = this.props;
    return (
      <SeparatedGroup
        items={transfers}
        itemBuilder={(transfer) => <div class={css.transfer}>{viewRows(this, rows, transfer, ['details.'])}</div>}
        separator={<hr />}
        allUploaded
      />
    );
  }
}
