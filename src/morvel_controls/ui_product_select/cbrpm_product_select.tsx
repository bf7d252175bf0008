// A form field for the digital-ruble wallet. It shows only the wallet, or lets the customer choose among several
// products.
import type { ComponentChildren } from 'preact';
import { merge } from 'rxjs';
import type { CbrPm } from '~/morvel_core/product/cbr_pm';
import { NONE_PRODUCT, type Product } from '~/morvel_core/product/product';
import { refreshWallet } from '~/morvel_core/product/refresh_wallet';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { SpinnerIcon } from '~/ravel_app/controls/spinner/spinner_icon';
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
  /** The products to choose from, and the selected one. If either is missing, the field only shows the wallet. */
  items?: FormControl<readonly Product[]>;
  control?: FormControl<Product>;
  placeholder?: string;
};

export class CbrpmProductSelect extends UnSubscriber(L10n(State<Props>)) {
  private readonly enabled = this.props.items !== undefined && this.props.control !== undefined;
  readonly controller = (this.enabled && this.props.control) || new FormControl<Product>();
  private readonly items = this.props.items ?? new FormControl<readonly Product[]>();
  private readonly events = Injector.get(EventService);
  /** Whether the wallet is being refreshed. */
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

  /**
   * The wallet whose balance is shown below the field. Undefined if the selected product is a closed wallet or isn't a
   * wallet.
   */
  private get wallet(): CbrPm | undefined {
    const { cbrPm } = this.props;
    const { value } = this.controller;
    if (!this.enabled) return cbrPm;
    if (value?.category !== 'CbrPm' || value.state === 'notActive') return undefined;
    // If the selected product is the wallet `cbrPm`, return `cbrPm`, because it is newer than `value` after the
    // products are reloaded.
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
            {updating ? <SpinnerIcon class={css.spinner} /> : <Icon name="refresh" size={20} />}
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
