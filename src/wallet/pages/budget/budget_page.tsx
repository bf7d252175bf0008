// The choice of how to pay the state budget: a charge by its number, which is the bank's own business, or by requisites.
import type { ComponentChildren } from 'preact';
import { NativeService } from '~/morvel_core/native_service';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import { WalletIdentity } from '~/wallet/core/wallet_identity';
import { LinkList, type LinkRowItem, leadsSomewhere } from '~/wallet/pages/cbr_pm_details/link_list';
import { replacePage } from '~/wallet/widgets/open_page';

export class BudgetPage extends L10n(State) {
  override initState(): void {
    super.initState();
    RouterLayout.of(this)?.setTitle(this.l10n('budget.title'));
  }

  build(): ComponentChildren {
    const links = [this.byUin(), this.link('by_requisites', 'petition/wallet_x2g_transfer')];
    return (
      <FormDocumentScaffold>
        <LinkList links={links.filter((link) => link !== undefined)} />
      </FormDocumentScaffold>
    );
  }

  /** A page that the bank's settings name, else the host's own. */
  private byUin(): LinkRowItem | undefined {
    const config = Injector.get(Config);
    const page = config.get('ovant.cbr_pm.budget_by_uin.link', 'string');
    const host = Injector.find(NativeService);
    if (page) {
      const onlyCbrPm = config.get('ovant.cbr_pm.budget_by_uin.onlyCbrPm') === true;
      return this.link('by_uin', page, dictionary({ cbrPmOnly: onlyCbrPm && Injector.get(WalletIdentity).isUl }));
    }
    if (!host) return this.link('by_uin', 'gis-gmp', dictionary({ type: 'charges' }));
    const open = async () => {
      host.callMethod('openBudget');
      host.popToNative();
    };
    return { icon, title: this.l10n('budget.by_uin'), route: '', open };
  }

  /** The payment takes this page's place. */
  private link(name: string, route: string, args?: Dictionary): LinkRowItem | undefined {
    if (!leadsSomewhere(route)) return undefined;
    const open = () => replacePage(this, route, args);
    return { icon, title: this.l10n(`budget.${name}`), route, open };
  }
}

const icon = 'gis-gmp';
