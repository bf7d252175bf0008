// The operations of a period that the customer had ordered, with the wallet's balance before and after them.
import type { ComponentChildren } from 'preact';
import { EMPTY } from 'rxjs';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { dateToText } from '~/ravel_app/date_utils/date_format';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { getArchiveOperations, type OperationsArchiveListDto } from '~/wallet/core/wallet_history';
import { CbrPmDetailsTheme } from '~/wallet/pages/cbr_pm_details/cbr_pm_details_theme';
import { HistoryPage } from '~/wallet/pages/operation_history/history_page';
import { LoadFailure, orNothing } from '~/wallet/pages/paged_list/load_failure';
import css from './operations_archive_page.module.css';

/** A notification leads here, with the archive's number in its link. */
export class OperationsArchivePage extends UnSubscriber(L10n(OnInitPage(RouterInfo(State)))) {
  private archive: OperationsArchiveListDto | undefined;
  private isLoading = false;

  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.l10n('operations_archive.headerTitle'));
    this.load();
  }

  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    const content = this.content();
    return (
      <div class={css.page} style={CbrPmDetailsTheme.style(theme)}>
        {theme.archiveUseSubstrate ? <Substrate>{content}</Substrate> : content}
      </div>
    );
  }

  private content(): ComponentChildren {
    if (this.isLoading) return <Spinner />;
    if (!this.archive) return <LoadFailure onRetry={this.load} />;
    const { list, openingBalance, outgoingBalance, ...dates } = this.archive;
    const [startDate, endDate] = [dates.startDate, dates.endDate].map(dateToText.format);
    const balance = (key: string, amount: number) => (
      <p class={css.line}>
        {this.l10n(`operations_archive.${key}`)}
        <UiAmount amount={amount} currency="RUB" theme={{ fontSize: null, fontWeight: null }} />
      </p>
    );
    return (
      <>
        <h2 class={css.line}>{this.l10n('operations_archive.title', { startDate, endDate })}</h2>
        {balance('openingBalance', openingBalance)}
        {balance('outgoingBalance', outgoingBalance)}
        <HistoryPage operations={list} />
      </>
    );
  }

  private readonly load = (): void => {
    this.isLoading = true;
    const id = Number(this.params.id);
    const take = (archive: OperationsArchiveListDto | undefined) => {
      this.archive = archive;
      this.isLoading = false;
      this.redraw();
    };
    const request = Number.isNaN(id) ? EMPTY : getArchiveOperations(id);
    this.subscriptions.add(orNothing(request).subscribe(take));
    this.redraw();
  };
}
