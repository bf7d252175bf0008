// The page that tells the customer that the bank is making the statement.
import type { ComponentChildren } from 'preact';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { State } from '~/toolkit/state';
import { OrderDocumentView } from '~/wallet/widgets/result/order_document_view';

export class OrderedPage extends L10n(State) {
  override initState(): void {
    super.initState();
    RouterLayout.of(this)?.setTitle(this.l10n('title'));
  }

  build(): ComponentChildren {
    return <OrderDocumentView />;
  }
}
