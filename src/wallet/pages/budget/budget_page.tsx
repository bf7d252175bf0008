// The page for payments to the state, such as taxes and fees. The customer chooses whether to enter the payment
// details, or to pay a charge by its number (UIN). Charges are paid outside the wallet's own pages.
import type { ComponentChildren } from 'preact';
import { NativeService } from '~/morvel_core/native_service';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Page } from '~/ravel_app/async_page/page';
import { Config } from '~/ravel_app/config/config';
import { IconsResolver } from '~/ravel_app/icons/icons_resolver';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { dictionary } from '~/toolkit/dictionary';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import { LinkList } from '~/wallet/widgets/link_list/link_list';
import { replacePage } from '~/wallet/widgets/open_page';

export class BudgetPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('budget.title'));
  }

  build(): ComponentChildren {
    const { l10n } = this;
    const { actionHintIconColor: actionIconColor } = CascadeTheme.of(this, CbrPmDetailsTheme);
    const row = (name: string) => ({ icon: iconOf(name), title: l10n(`budget.${name}`) });
    // The page that the customer chooses replaces this page, so that Back doesn't return here.
    const links = [
      { ...row('by_uin'), open: this.payByUin },
      { ...row('by_requisites'), route: 'petition/wallet_x2g_transfer', replaces: true },
    ];
    return (
      <FormDocumentScaffold>
        <CascadeTheme themes={[CbrPmDetailsTheme.with({ actionIconColor, linkRowPadding: '12px 4px' })]}>
          <LinkList links={links} />
        </CascadeTheme>
      </FormDocumentScaffold>
    );
  }

  /**
   * Opens the page for paying a charge by its number. The bank can name this page in a setting. Otherwise the host
   * opens its own page. An application without a host has the page "gis-gmp" instead.
   */
  private readonly payByUin = async (): Promise<void> => {
    const config = Injector.get(Config);
    const host = Injector.find(NativeService);
    const route = config.get('ovant.cbr_pm.budget_by_uin.link');
    if (route) {
      const onlyCbrPm = config.get('ovant.cbr_pm.budget_by_uin.onlyCbrPm') === true;
      await replacePage(this, route, dictionary({ cbrPmOnly: onlyCbrPm && Injector.get(WalletState).identity.isUl }));
    } else if (host) {
      host.callMethod('openBudget');
      host.popToNative();
    } else {
      await replacePage(this, 'gis-gmp', dictionary({ type: 'charges' }));
    }
  };
}

/**
 * Returns the row's own icon, such as "wallet_budget_by_uin", if the application has one. Otherwise returns
 * "wallet_budget", which is the same icon for all rows. If the application has neither, returns the default icon.
 */
const iconOf = (row: string) =>
  [`wallet_budget_${row}`, 'wallet_budget'].find((name) => IconsResolver.getIcon(name)) ?? 'gis-gmp';
