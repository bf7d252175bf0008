// Lists the statements that the customer has ordered, including those that the bank is still preparing.
import type { ComponentChildren } from 'preact';
import type { Observable } from 'rxjs';
import type { PetitionHistory } from '~/morvel_core/petitions/petition_history';
import { WalletPetition } from '~/morvel_core/petitions/petition_service';
import { parseDateTime } from '~/morvel_core/utils/json_record';
import { Page } from '~/ravel_app/async_page/page';
import { CardInkWell } from '~/ravel_app/controls/spinner/card_ink_well';
import { dateFormat, dateToText } from '~/ravel_app/date_utils/date_format';
import { Icon } from '~/ravel_app/icons/icon';
import { Injector } from '~/ravel_app/injector/injector';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';
import { openPage } from '~/wallet/widgets/open_page';
import { PagedList, type PageQuery } from '~/wallet/widgets/paged_list/paged_list';
import { TimeListHeader } from '~/wallet/widgets/time_list_header';
import { orderState } from './order_state';
import css from './statement_list_page.module.css';

const category = 'wallet_order_document';
const shortTime = dateFormat('HH:mm');
const plainDay = {
  showToday: false,
  upperCase: false,
  fontSize: 14,
  fontWeight: 400,
  color: 'var(--app-secondary-text-color)',
  padding: '8px 0',
};

/** The states that are shown as an icon. All others are shown as text. */
const marks = new Map([
  ['PROCESSED', { icon: 'success_wallet', class: css.ready }],
  ['ACCEPTED', { icon: 'wallet_wait', class: css.waiting }],
]);

export class StatementListPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('wallet_order_report.ordered_list'));
  }

  build(): ComponentChildren {
    return (
      <PagedList
        load={load}
        idOf={({ id }) => id}
        dateOf={({ date }) => date}
        dayBuilder={(date) => <TimeListHeader date={date} theme={plainDay} />}
        itemBuilder={this.row}
        searchPause={500}
      />
    );
  }

  private readonly row = (order: PetitionHistory): ComponentChildren => {
    const { id, type, fieldValues } = order;
    const name = fieldValues.docName || this.l10nOptional(`wallet_order_report.types.${type}`);
    const created = parseDateTime(String(fieldValues.dateCreated));
    const state = orderState(order);
    const stateText = this.l10n(`wallet_order_report.state.${state}`);
    const mark = marks.get(state);
    return (
      <CardInkWell
        class={css.statement}
        onTap={() => openPage(this, `petition/${encodeURIComponent(type)}/history_view/${id}`)}
      >
        <div class={css.name}>
          <b>{String(name ?? this.l10n('wallet_order_report.report'))}</b>
          {!mark && <div class={css.waiting}>{stateText}</div>}
        </div>
        {created && <time>{shortTime.format(created)}</time>}
        {mark && (
          <span class={mark.class} role="img" aria-label={stateText}>
            <Icon name={mark.icon} />
          </span>
        )}
      </CardInkWell>
    );
  };
}

function load(
  _wallet: WalletState,
  { limit: max, offset, search, startDate, endDate }: PageQuery,
): Observable<PetitionHistory[]> {
  return Injector.get(WalletPetition).history({
    max,
    offset,
    categories: [category],
    type: category,
    search: {
      searchQuery: search,
      startDate: startDate && dateToText.format(startDate),
      endDate: endDate && dateToText.format(endDate),
    },
  });
}
