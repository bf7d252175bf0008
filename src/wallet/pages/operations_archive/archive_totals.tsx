// Totals of a period: the wallet's balance before and after it, and the money received and spent.
import type { ComponentChildren } from 'preact';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import type { OperationsArchiveListDto } from '~/wallet/core/history/wallet_history';
import css from './archive_totals.module.css';

export class ArchiveTotals extends L10n(State<{ archive: OperationsArchiveListDto }>) {
  build(): ComponentChildren {
    const { openingBalance, outgoingBalance, list } = this.props.archive;
    const amounts = list.map(({ amount }) => amount);
    const received = amounts.filter((amount) => amount >= 0);
    const paid = amounts.filter((amount) => amount < 0);
    const rows = {
      openingBalance: rubles(openingBalance),
      outgoingBalance: rubles(outgoingBalance),
      debit: rubles(sumOf(received)),
      credit: rubles(sumOf(paid)),
      outcomeCountIncomeCount: `${paid.length}/${received.length}`,
    };
    return (
      <Substrate>
        <dl class={css.totals}>
          {Object.entries(rows).map(([key, value]) => (
            <div key={key} class={css.total}>
              <dt>{this.l10n(`operations_archive.detailed.${key}`)}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      </Substrate>
    );
  }
}

/** Adds up whole kopecks to avoid rounding errors. */
const sumOf = (amounts: readonly number[]) => amounts.reduce((sum, amount) => sum + Math.round(amount * 100), 0) / 100;

const rubles = (amount: number) => (
  <UiAmount amount={amount} currency="RUB" theme={{ fontSize: null, fontWeight: null }} />
);
