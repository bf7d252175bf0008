// Shows the details of an operation from the history. Only used for types of operations that have no page of their own.
import type { ComponentChildren } from 'preact';
import { Title } from '~/morvel_widgets/doc_scaffold/blocks';
import { TitleTheme, ViewTheme } from '~/morvel_widgets/doc_scaffold/doc_scaffold_themes';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Page } from '~/ravel_app/async_page/page';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { PageThemes } from '~/ravel_app/themes/page_themes';
import { dictionary } from '~/toolkit/dictionary';
import type { PaymentDto } from '~/wallet/core/history/wallet_history';
import { replacePage } from '~/wallet/widgets/open_page';
import { type ViewRow, viewRows } from '~/wallet/widgets/view_rows/view_rows';

const rows: readonly ViewRow<object>[] = [
  { label: 'amount' },
  { label: 'dateTime' },
  { label: 'currency' },
  { label: 'operationType', optional: true },
  { label: 'purpose', optional: true },
  { label: 'counterpartyName', optional: true },
  { label: 'counterpartyBankBic', optional: true },
  { label: 'counterpartyBankName', optional: true },
  { label: 'counterpartyAccount', optional: true },
];

/** Expects the operation as the argument "operation". */
export class OperationDetailsPage extends PageThemes(Page) {
  readonly themes = [
    TitleTheme.with({ fontSize: 15, fontWeight: 700 }),
    ViewTheme.with({ valueSize: 15, valueWeight: 500 }),
  ];

  override onInitPage(): void {
    this.setTitle(this.l10n('wallet_transfer.history'));
  }

  build(): ComponentChildren {
    const { amount, operationType } = this.operation;
    const canBeRefunded = operationType === 'C2B' && amount !== undefined && amount > 0;
    const shown = {
      ...this.operation,
      amount: Number.isInteger(amount) ? amount?.toFixed(1) : amount,
      operationType: this.l10nOptional(`wallet_transfer.type.${operationType}`),
    };
    return (
      <FormDocumentScaffold>
        <Title>{this.l10n('wallet_transfer.operation_details')}</Title>
        {viewRows(this, rows, shown, ['wallet_transfer.operation.'])}
        {canBeRefunded && <UiButton onPressed={this.refundPayment}>{this.l10n('wallet_transfer.refund')}</UiButton>}
      </FormDocumentScaffold>
    );
  }

  private get operation(): Partial<PaymentDto> {
    return this.params.operation ?? {};
  }

  /** The refund's form replaces this page, so that Back leads to the history. */
  private readonly refundPayment = (): void => {
    replacePage(this, 'petition/wallet_b2c_refund_transfer', dictionary({ operation: this.operation }));
  };
}
