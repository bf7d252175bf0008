// Shows one payment from the wallet's history.
import type { ComponentChildren } from 'preact';
import { Title } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Page } from '~/ravel_app/async_page/page';
import type { HistoryOperation, PaymentDto } from '~/wallet/core/history/wallet_history';
import { OperationOrder } from '~/wallet/pages/statements/operation_order';
import { type ViewRow, viewRows } from '~/wallet/widgets/view_rows/view_rows';
import type { Payment } from './payment';

const firstRows: readonly ViewRow<HistoryOperation>[] = [
  { label: 'operationType', optional: true },
  { label: 'dateTime', optional: true },
  { label: 'amount', as: 'amount' },
];

/** Expects the payment as the argument "operation". */
export class PaymentHistoryPage extends Page<{ payment: Pick<Payment, 'history'> }> {
  private operation: HistoryOperation = { isIncoming: false };

  override onInitPage(): void {
    const operation = (this.params.operation ?? {}) as Partial<PaymentDto>;
    const { amount = 0, operationType = '' } = operation;
    const { history } = this.props.payment;
    const typeName = history.operationType?.() ?? `walletOperationTypes.${operationType.toUpperCase()}`;
    this.operation = {
      ...operation,
      amount,
      isIncoming: amount > 0,
      operationType: this.l10nOptional(typeName),
    };
    this.setTitle(this.l10n(history.title(this.operation.isIncoming)));
  }

  build(): ComponentChildren {
    const { operation } = this;
    const rows = [...firstRows, ...this.props.payment.history.rows, { label: 'operationId' } as const];
    const direction = operation.isIncoming ? 'in' : 'out';
    return (
      <FormDocumentScaffold buttons={this.buildButtons()}>
        <Title>{this.l10n('history_view.title')}</Title>
        {viewRows(this, rows, operation, [`history_view.${direction}.`, 'history_view.'])}
        {operation.operationId && <OperationOrder operationId={operation.operationId} />}
      </FormDocumentScaffold>
    );
  }

  /** Returns the buttons below the details, such as the button that refunds the payment. */
  protected buildButtons(): ComponentChildren {
    return null;
  }
}
