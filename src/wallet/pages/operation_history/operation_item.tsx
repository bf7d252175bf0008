// One row of the wallet's history. The history contains only completed operations, so each is marked as paid.
import type { ComponentChildren } from 'preact';
import { CardInkWell } from '~/ravel_app/controls/spinner/card_ink_well';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { dateFormat } from '~/ravel_app/date_utils/date_format';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import type { PaymentDto } from '~/wallet/core/history/wallet_history';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import css from './history_page.module.css';

const shortTime = dateFormat('HH:mm');

export class OperationItem extends L10n(State<{ operation: PaymentDto; onTap(): void }>) {
  build(): ComponentChildren {
    const { operation, onTap } = this.props;
    const { operationType, counterpartyName, purpose, dateTime, amount, currency } = operation;
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    const isUnderTitle = theme.historyStatusPosition === 'nearTitle';
    return (
      <CardInkWell class={css.operation} onTap={onTap}>
        <span class={css.what}>
          <b style={theme.historyOperationTypeStyle}>
            {this.l10nOptional(`wallet_transfer.type.${operationType}`) ?? this.l10n('wallet_transfer.otherOperation')}
          </b>
          {isUnderTitle && (
            <span class={css.done}>
              <Icon name="success_wallet" size={12} /> {this.l10n('payed')}
            </span>
          )}
          <span>{counterpartyName}</span>
          <span style={theme.historyPurposeStyle}>{purpose}</span>
        </span>
        <span class={css.amounts}>
          {dateTime && <time>{shortTime.format(dateTime)}</time>}
          <span class={`${css.amount} ${amount > 0 ? css.received : ''}`}>
            <UiAmount variant="amount_normal" amount={amount} currency={currency || 'RUB'} />
            {!isUnderTitle && (
              <span class={css.done} role="img" aria-label={this.l10n('payed')}>
                <Icon name="success_wallet" size={24} />
              </span>
            )}
          </span>
        </span>
      </CardInkWell>
    );
  }
}
