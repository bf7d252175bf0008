// What the customer reads of a registry: its own rows, and those of the payments in it.
import type { ComponentChildren } from 'preact';
import { ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { SeparatedGroup } from '~/ravel_app/controls/grouped_list/separated_group';
import { dateTimeToShortText } from '~/ravel_app/date_utils/date_format';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import type { TransferInformation, TransferRegistryDto } from '~/wallet/core/payments/transfer_registries';
import { FoldedBlock } from '~/wallet/widgets/view_rows/folded_block';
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
  { label: 'state', value: ({ state }, l10n) => l10n(`state.${state}`) },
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
  { label: 'state', value: ({ status }, l10n) => status && l10n(`state.${status}`), optional: true },
  ...paymentRows,
  { label: 'statusReasonCode', optional: true },
  { label: 'reasonAnnotation', optional: true },
  { label: 'detailedAnnotation', optional: true },
];

type Props = {
  registry: TransferRegistryDto;
  /** Leaves out how far the bank has come. */
  isNew: boolean;
};

/** Blocks of `FormDocumentScaffold`. */
export class RegistryRows extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { registry, isNew } = this.props;
    const { transferInformation: transfers } = registry;
    return (
      <>
        {viewRows(this, isNew ? uploadRows : allRows, registry, ['details.'])}
        <FoldedBlock title={this.l10n('details.transferInformation')}>
          <Transfers transfers={transfers} rows={isNew ? uploadTransferRows : allTransferRows} />
        </FoldedBlock>
        <ViewBlock columnSpan={2} label={this.l10n('details.transferCount')} value={transfers.length} />
      </>
    );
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
