// The page on which the customer chooses what kind of auto-payment to set up.
import type { ComponentChildren } from 'preact';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { ShadowTopTheme } from '~/morvel_widgets/list_parts/shadow_top_theme';
import { Page } from '~/ravel_app/async_page/page';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import { LinkList } from '~/wallet/widgets/link_list/link_list';

export class AutoPaymentCreatePage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('auto_payment.create'));
  }

  build(): ComponentChildren {
    const { l10n } = this;
    const kinds = [
      { icon: 'history', title: l10n('auto_payment.deferred_payment'), route: 'petition/wallet_set_scheduled' },
      { icon: 'transfer', title: l10n('auto_payment.periodic_payment'), route: 'petition/wallet_set_periodic' },
    ];
    const list = <LinkList links={kinds} />;
    const { autoPayUseSubstrate } = CascadeTheme.of(this, CbrPmDetailsTheme);
    const { borderRadius, blurRadius } = CascadeTheme.of(this, ShadowTopTheme);
    const card = { borderRadius, shadows: `0 0 ${blurRadius}px 3px rgb(0 0 0 / 5%)` };
    return (
      <FormDocumentScaffold>
        {autoPayUseSubstrate ? <Substrate theme={card}>{list}</Substrate> : list}
      </FormDocumentScaffold>
    );
  }
}
