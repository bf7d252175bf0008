// The sheet that asks whether to pay a company or the state. The bank's settings can add a link on the wallet's page
// that opens this sheet.
import type { ComponentChildren } from 'preact';
import { Page } from '~/ravel_app/async_page/page';
import { ItemImage } from '~/ravel_app/controls/item_image/item_image';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { dictionary } from '~/toolkit/dictionary';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import { LinkList } from '~/wallet/widgets/link_list/link_list';

const payments = [
  { icon: 'corporate', text: 'toCorporate', route: 'petition/wallet_b2b_transfer' },
  { icon: 'budget', text: 'toBudget', route: 'petition/wallet_x2g_transfer' },
];

const look = [
  CbrPmDetailsTheme.with({ linkRowPadding: '12px 8px', linkRowTextStyle: { fontSize: '16px', fontWeight: 500 } }),
];

export class CbrPmTransferDialog extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('cbr_pm_transfer_dialog.title'));
  }

  build(): ComponentChildren {
    const args = dictionary({ walletId: Injector.get(WalletState).getLastWalletState()?.id ?? null });
    const links = payments.map(({ icon, text, route }) => ({
      route,
      args,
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
