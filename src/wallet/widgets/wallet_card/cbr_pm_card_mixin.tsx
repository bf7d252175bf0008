// What both versions of the wallet's card have in common: the refresh button, the wallet's state and the account
// number.
import type { ComponentChildren } from 'preact';
import { CbrPm } from '~/morvel_core/product/cbr_pm';
import type { ProductState } from '~/morvel_core/product/product';
import { ProductService } from '~/morvel_core/product/product_service';
import { refreshWallet } from '~/morvel_core/product/refresh_wallet';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { MaskedAccount } from '~/ravel_app/controls/masks/display_formatters';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { ChildL10n } from '~/ravel_app/localization/page_texts';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { detailsTexts } from '~/wallet/texts/details';
import { copyAccount } from '~/wallet/widgets/copy_account';
import { IconAction, RefreshButton } from '~/wallet/widgets/icon_action';
import { openPage } from '~/wallet/widgets/open_page';
import css from './card_parts.module.css';

const stateTexts = new Map<ProductState | undefined, string>([
  ['blocked', 'Заблокирован'],
  ['notOpen', 'Закрыт'],
  ['close', 'Закрыт'],
]);

export const CbrPmCardMixin = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class CbrPmCardMixin extends UnSubscriber(OnInitPage(ChildL10n(L10n(Base)))) {
    /** The last known wallet. Empty until the products are loaded. */
    #wallet = new CbrPm({ actualDateTime: '' });
    /** Whether the card shows only the last digits of the account number. */
    #shorten = true;

    get cbrPm(): CbrPm {
      this.#wallet = findWallet() ?? this.#wallet;
      return this.#wallet;
    }

    locale() {
      return detailsTexts;
    }

    onInitPage(): void {
      if (!findWallet() && !this.isPending) this.#wallet.loaded = true;
      const refreshed = Injector.get(EventService).getEvent('afterUpdateWallet');
      this.subscriptions.add(
        refreshed.subscribe(() => {
          this.cbrPm.loaded = true;
          this.redraw();
        }),
      );
    }

    /** Whether the customer has a wallet that isn't loaded yet. */
    get isPending(): boolean {
      return !findWallet() && Injector.get(WalletState).identity.getWalledId() !== undefined;
    }

    /** Whether part of the balance can't be spent. */
    get isPartlyBlocked(): boolean {
      return this.cbrPm.availableBalance !== this.cbrPm.balance;
    }

    /** Returns the label of a wallet that is blocked or closed, or has no valid certificate. */
    stateText(): string | undefined {
      const { state, certificate } = this.cbrPm;
      const isOpen = state === 'open' || state === 'ready';
      if (certificate) return isOpen ? undefined : stateTexts.get(state);
      return state === 'ready' ? undefined : this.l10n('cbr_pm_details.openIssued');
    }

    /**
     * The buttons beside the balance: one refreshes it, the other shows `icon` and opens the wallet's restrictions, if
     * there are any.
     */
    balanceActions(iconSize: number, icon: 'information' | 'hint'): ComponentChildren {
      const { loaded, hasBlockage } = this.cbrPm;
      return (
        <>
          <RefreshButton loading={!loaded} size={iconSize} onTap={this.#refresh} />
          {loaded && hasBlockage && (
            <IconAction
              icon={icon}
              size={iconSize}
              label={this.l10n('cbr_pm_details.information')}
              onTap={() => openPage(this, 'cbr_pm/restrictions')}
            />
          )}
        </>
      );
    }

    /** The account number and a button that copies it. Until the customer taps the number, only its end is shown. */
    account(iconSize: number, mask: string): ComponentChildren {
      const { account } = this.cbrPm;
      if (!account) return null;
      return (
        <div class={css.account}>
          <button class={css.number} type="button" aria-expanded={!this.#shorten} onClick={this.#flipShorten}>
            {this.#shorten ? mask + account.slice(-4) : Injector.get(MaskedAccount)(account)}
          </button>
          <IconAction icon="copy" size={iconSize} label="Скопировать" onTap={() => copyAccount(this, account)} />
        </div>
      );
    }

    readonly #refresh = (): void => {
      this.cbrPm.loaded = false;
      this.subscriptions.add(refreshWallet(this));
      this.redraw();
    };

    readonly #flipShorten = (): void => {
      this.#shorten = !this.#shorten;
      this.redraw();
    };
  }
  return CbrPmCardMixin;
});

const findWallet = () =>
  Injector.get(ProductService)
    .getProducts()
    .find((product) => product instanceof CbrPm);
