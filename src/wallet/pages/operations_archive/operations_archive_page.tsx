// Shows older history that the customer has ordered, with the wallet's balance before and after the period.
import type { ComponentChildren } from 'preact';
import { EMPTY } from 'rxjs';
import { Page } from '~/ravel_app/async_page/page';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { dateToString } from '~/ravel_app/date_utils/date_format';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { getArchiveOperations, type OperationsArchiveListDto } from '~/wallet/core/history/wallet_history';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';
import { HistoryPage } from '~/wallet/pages/operation_history/history_page';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import { Loaded } from '~/wallet/widgets/loaded';
import { ArchiveTotals } from './archive_totals';
import css from './operations_archive_page.module.css';

/** Opened by a link in a notification. The route's `id` is the number of the archive. */
export class OperationsArchivePage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('operations_archive.headerTitle'));
    RouterLayout.of(this)?.setPageCode('operations_archive');
  }

  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    const id = Number(this.params.id);
    const load = (wallet: WalletState) => (Number.isNaN(id) ? EMPTY : getArchiveOperations(wallet, id));
    const content = <Loaded load={load} builder={this.archive} />;
    return (
      <div class={css.page} style={CbrPmDetailsTheme.style(theme)}>
        {theme.archiveUseSubstrate ? <Substrate>{content}</Substrate> : content}
      </div>
    );
  }

  private readonly archive = (archive: OperationsArchiveListDto): ComponentChildren => {
    const [startDate, endDate] = [archive.startDate, archive.endDate].map(dateToString);
    const balance = (key: string, amount: number) => (
      <p class={css.line}>
        {this.l10n(`operations_archive.${key}`)}
        <UiAmount amount={amount} currency="RUB" theme={{ fontSize: null, fontWeight: null }} />
      </p>
    );
    return (
      <div class={css.archive}>
        {startDate && endDate && (
          <h2 class={css.line}>{this.l10n('operations_archive.title', { startDate, endDate })}</h2>
        )}
        {CascadeTheme.of(this, CbrPmDetailsTheme).archiveInfoFormat === 'detailed' ? (
          <ArchiveTotals archive={archive} />
        ) : (
          <>
            {balance('openingBalance', archive.openingBalance)}
            {balance('outgoingBalance', archive.outgoingBalance)}
          </>
        )}
        <HistoryPage operations={archive.list} />
      </div>
    );
  };
}
