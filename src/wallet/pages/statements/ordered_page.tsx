// Tells the customer that the bank is preparing the statement.
import type { ComponentChildren } from 'preact';
import { Page } from '~/ravel_app/async_page/page';
import { OrderDocumentView } from '~/wallet/widgets/result/order_document_view';

export class OrderedPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('title'));
  }

  build(): ComponentChildren {
    return <OrderDocumentView />;
  }
}
