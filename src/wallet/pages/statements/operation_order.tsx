// The bottom of an operation's page: the documents that the bank has issued for the operation, and a button that orders
// another document.
import type { ComponentChildren } from 'preact';
import { PetitionForm } from '~/morvel_core/petitions/petition_form';
import { WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { logFailure } from '~/toolkit/log_failure';
import { State } from '~/toolkit/state';
import { getLinkedDocuments } from '~/wallet/core/history/order_reports';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { orderStatement } from './order_statement';
import { OrderedFiles } from './ordered_files';

/** Must be placed in a `FormDocumentScaffold`. */
export class OperationOrder extends PetitionForm(State<{ operationId: string }>) {
  readonly code = 'wallet_order_report';
  /** Prevents the form from loading a document, because each order is a new document. */
  override petitionInfo = {};
  readonly busy = new FormControl(false);
  blocs = () => [new OperationOrderView(this)];

  onInitPage(): void {
    const show = (documents: typeof this.attachments.value) => {
      this.attachments.setValue(documents);
      this.redraw();
    };
    const documents = getLinkedDocuments(Injector.get(WalletState), this.props.operationId);
    this.subscriptions.add(
      documents.subscribe({ next: show, error: (error) => logFailure('The documents could not be loaded', error) }),
    );
  }

  override serializeFields(): Dictionary {
    return dictionary({
      docName: this.l10n('operation.docName'),
      fingerprint: Injector.get(WalletState).identity.getFingerprint(),
      linkedOperationId: this.props.operationId,
    });
  }

  readonly order = (): void => {
    // Save the order as a new document. Until now, `petitionId` is the `id` in the surrounding page's route, or the id
    // of the previous order.
    this.petitionId = undefined;
    orderStatement(this, this.busy);
  };
}

class OperationOrderView extends BLocBuilder<OperationOrder> {
  build(): ComponentChildren {
    const { l10n, attachments, busy, order } = this.state;
    return (
      <>
        <OrderedFiles title={l10n('operation.reports')} attachments={attachments} />
        <WidgetBlock columnSpan={2} rowSpacing collapseEmptyErrors>
          <UiButton loading={busy} onPressed={order}>
            {l10n('operation.orderNotice')}
          </UiButton>
        </WidgetBlock>
      </>
    );
  }
}
