// The wallet as a colored card, with its balance, its account number and its state.
import type { ComponentChildren } from 'preact';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { Icon } from '~/ravel_app/icons/icon';
import { State } from '~/toolkit/state';
import { CbrPmCardMixin } from './cbr_pm_card_mixin';
import css from './cbr_pm_mobile_card.module.css';

export class CbrPmMobileCard extends CbrPmCardMixin(State) {
  build(): ComponentChildren {
    const { cbrPm, isPartlyBlocked, l10n } = this;
    const state = this.stateText();
    return (
      <section class={css.card} aria-label={l10n('cbr_pm_details.walletName')}>
        <Icon class={css.sign} name="digital_ruble" size={34} />
        {isPartlyBlocked && <div>{l10n('finance.cbr_pm_avail_balance')}</div>}
        <div class={css.balance}>
          {cbrPm.isBalanceKnown ? (
            <UiAmount variant="large_amount_bold" amount={cbrPm.availableBalance} currency={cbrPm.currency} />
          ) : (
            <b class={css.unknown}>{l10n('balance_unknown')}</b>
          )}
          {this.balanceActions(24, 'hint')}
        </div>
        {isPartlyBlocked && (
          <>
            {this.amount('finance.cbr_pm_balance', cbrPm.balance)}
            {this.amount('finance.cbr_pm_balance_blocked', cbrPm.blockedBalance)}
          </>
        )}
        {cbrPm.isBalanceKnown && (
          <div role="status">{l10n('finance.cbr_pm_last_update_time', { date: cbrPm.actualDateTime ?? '' })}</div>
        )}
        <div class={css.account}>{this.account(24, '***')}</div>
        {state && <strong class={css.state}>{state}</strong>}
      </section>
    );
  }

  private amount(label: string, amount = 0): ComponentChildren {
    return (
      <div>
        {this.l10n(label)}{' '}
        <UiAmount amount={amount} currency={this.cbrPm.currency} theme={{ fontSize: null, fontWeight: null }} />
      </div>
    );
  }
}
