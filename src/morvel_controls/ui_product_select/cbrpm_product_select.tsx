// The digital-ruble wallet as the field of a form: alone, or among the products that the customer can choose.
import type { ComponentChildren } from 'preact';
import { merge } from 'rxjs';
import type { CbrPm } from '~/morvel_core/product/cbr_pm';
import { NONE_PRODUCT, type Product } from '~/morvel_core/product/product';
import { refreshWallet } from '~/morvel_core/product/refresh_wallet';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Ring } from '~/ravel_app/controls/spinner/ring';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { EventService } from '~/ravel_app/event/event_service';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import type { ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './cbrpm_product_select.module.css';
import { UiProductSelect } from './ui_product_select';

type Props = ThemeKey & {
  cbrPm?: CbrPm;
  /** What can be chosen, and the choice. Without both of them the wallet is only shown. */
  items?: FormControl<readonly Product[]>;
  control?: FormControl<Product>;
  placeholder?: string;
};

export class CbrpmProductSelect extends UnSubscriber(L10n(State<Props>)) {
  private readonly enabled = this.props.items !== undefined && this.props.control !== undefined;
  readonly controller = (this.enabled && this.props.control) || new FormControl<Product>();
  private readonly items = this.props.items ?? new FormControl<readonly Product[]>();
  private readonly events = Injector.get(EventService);
  /** The wallet is being refreshed. */
  private updating = false;

  override initState(): void {
    super.initState();
    const ends = (['afterUpdateWallet', 'afterProductsUpdated'] as const).map((code) => this.events.getEvent(code));
    this.subscriptions.add(merge(...ends).subscribe(() => this.setUpdating(false)));
  }

  build(): ComponentChildren {
    const { enabled, controller, items } = this;
    const { name, variant, placeholder, cbrPm } = this.props;
    if (!enabled) controller.setValue(cbrPm ?? NONE_PRODUCT, { onlyOwner: true });
    return (
      <>
        <UiProductSelect {...{ name, variant, placeholder, enabled, items }} control={controller} />
        {(!enabled || this.wallet) && this.balance(this.wallet)}
      </>
    );
  }

  /** The wallet whose balance stands below the choice. A closed wallet shows none. */
  private get wallet(): CbrPm | undefined {
    const { cbrPm } = this.props;
    const { value } = this.controller;
    if (!this.enabled) return cbrPm;
    if (value?.category !== 'CbrPm' || value.state === 'notActive') return undefined;
    // After a reload of the products the given wallet is newer than the chosen.
    return value.id === cbrPm?.id ? cbrPm : value;
  }

  private balance(cbrPm: CbrPm | undefined): ComponentChildren {
    const { updating, l10n } = this;
    const amount = (label: string, value: number) => (
      <div>
        {l10n(label)} <UiAmount amount={value} currency={cbrPm?.currency} theme={{ fontSize: 12, fontWeight: 500 }} />
      </div>
    );
    return (
      <div class={css.balance}>
        <div class={css.date}>
          <span role="status">
            {cbrPm && !cbrPm.isBalanceKnown
              ? l10n('balance_unknown')
              : l10n('actual_balance_template', { date: cbrPm?.actualDateTime ?? '' })}
          </span>
          <button class={css.update} type="button" aria-disabled={updating} onClick={this.updateWallet}>
            {l10n(updating ? 'productSelect.updating' : 'productSelect.update')}
            {updating ? <Ring class={css.ring} /> : <Icon name="refresh" size={20} />}
          </button>
        </div>
        {cbrPm && cbrPm.balance !== cbrPm.availableBalance && (
          <>
            {amount('finance.cbr_pm_balance', cbrPm.balance)}
            {amount('finance.cbr_pm_balance_blocked', cbrPm.blockedBalance ?? 0)}
          </>
        )}
      </div>
    );
  }

  private readonly updateWallet = (): void => {
    if (this.updating) return;
    this.setUpdating(true);
    this.subscriptions.add(refreshWallet(this));
  };

  private setUpdating(updating: boolean): void {
    this.updating = updating;
    this.redraw();
  }
}
