// The sheet that asks whom the customer wants to pay. The bank can have a row of the wallet's page lead here.
import type { ComponentChildren } from 'preact';
import { ItemImage } from '~/ravel_app/controls/item_image/item_image';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import { LinkList } from '~/wallet/widgets/link_list/link_list';

const payments = [
  { icon: 'corporate', text: 'toCorporate', route: 'petition/wallet_b2b_transfer' },
  { icon: 'budget', text: 'toBudget', route: 'petition/wallet_x2g_transfer' },
];

const look = [
  CbrPmDetailsTheme.with({ linkRowPadding: '12px 8px', linkRowTextStyle: { fontSize: '16px', fontWeight: 500 } }),
];

export class CbrPmTransferDialog extends L10n(State) {
  override initState(): void {
    super.initState();
    RouterLayout.of(this)?.setTitle(this.l10n('cbr_pm_transfer_dialog.title'));
  }

  build(): ComponentChildren {
    const links = payments.map(({ icon, text, route }) => ({
      route,
      image: <ItemImage icon={icon} />,
      title: this.l10n(`cbr_pm_transfer_dialog.${text}`),
      replaces: true,
    }));
    return (
      <CascadeTheme themes={look}>
        <LinkList links={links} />
      </CascadeTheme>
    );
  }
}
