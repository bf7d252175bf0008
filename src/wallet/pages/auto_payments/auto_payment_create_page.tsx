// The page on which the customer chooses what kind of auto-payment to set up.
import type { ComponentChildren } from 'preact';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import { LinkList } from '~/wallet/widgets/link_list/link_list';

export class AutoPaymentCreatePage extends L10n(State) {
  override initState(): void {
    super.initState();
    RouterLayout.of(this)?.setTitle(this.l10n('auto_payment.create'));
  }

  build(): ComponentChildren {
    const { l10n } = this;
    const kinds = [
      { icon: 'history', title: l10n('auto_payment.deferred_payment'), route: 'petition/wallet_set_scheduled' },
      { icon: 'transfer', title: l10n('auto_payment.periodic_payment'), route: 'petition/wallet_set_periodic' },
    ];
    const list = <LinkList links={kinds} />;
    const { autoPayUseSubstrate } = CascadeTheme.of(this, CbrPmDetailsTheme);
    return <FormDocumentScaffold>{autoPayUseSubstrate ? <Substrate>{list}</Substrate> : list}</FormDocumentScaffold>;
  }
}
