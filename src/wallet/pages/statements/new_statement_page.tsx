// The page on which the customer chooses what kind of statement to order.
import type { ComponentChildren } from 'preact';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Page } from '~/ravel_app/async_page/page';
import { Injector } from '~/ravel_app/injector/injector';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { LinkList } from '~/wallet/widgets/link_list/link_list';
import { isPerson } from '~/wallet/widgets/view_rows/row_conditions';

export class NewStatementPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('wallet_order_report.order_new'));
  }

  build(): ComponentChildren {
    // The chosen statement's page replaces this page, so that Back doesn't return here.
    const links = offeredStatements().map((code) => ({
      icon: 'document',
      title: this.l10n(`wallet_order_report.types.${code}`),
      route: `petition/${code}`,
      replaces: true,
    }));
    return (
      <FormDocumentScaffold>
        <LinkList links={links} />
      </FormDocumentScaffold>
    );
  }
}

/** Returns the codes of the statements that this customer can order in the wallet's current state. */
function offeredStatements(): string[] {
  const state = Injector.get(WalletState).getLastWalletState()?.state;
  const isInUse = state === 'open' || state === 'blocked';
  if (!isInUse && state !== 'close') return [];
  const always = ['wallet_order_notice', 'wallet_order_report_account'];
  return isInUse && isPerson() ? [...always, 'wallet_order_report_balance'] : always;
}
