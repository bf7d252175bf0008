// Lists the registries that the company has uploaded, with a button that uploads another one.
import type { ComponentChildren } from 'preact';
import { pendingState } from '~/morvel_widgets/outcomes/pending_changes';
import { Page } from '~/ravel_app/async_page/page';
import { CardInkWell } from '~/ravel_app/controls/spinner/card_ink_well';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { Injector } from '~/ravel_app/injector/injector';
import { dictionary } from '~/toolkit/dictionary';
import { latestRegistry, registryTarget } from '~/wallet/core/payments/known_registries';
import { getTransferRegistries, type TransferRegistryDto } from '~/wallet/core/payments/transfer_registries';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { openPage } from '~/wallet/widgets/open_page';
import { PagedList } from '~/wallet/widgets/paged_list/paged_list';
import { TimeListHeader } from '~/wallet/widgets/time_list_header';
import css from './registry_pages.module.css';

export class TransferRegistryPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('title'));
  }

  build(): ComponentChildren {
    return (
      <PagedList
        load={getTransferRegistries}
        idOf={({ paymentId }) => paymentId}
        event="afterUpdateRegistries"
        dateOf={({ dateCreated }) => dateCreated}
        dayBuilder={(date) => <TimeListHeader date={date} padding="16px 0" />}
        itemBuilder={this.row}
        separator={<hr />}
        top={
          <UiButton name="importButton" onPressed={() => openPage(this, 'cbr_pm/transfer_registry/import')}>
            {this.l10n('importButton')}
          </UiButton>
        }
      />
    );
  }

  /**
   * Shows no state while the registry is being sent or deleted, or while it is unknown whether it was sent, because the
   * last known state could be wrong.
   */
  private readonly row = (listed: TransferRegistryDto): ComponentChildren => {
    const registry = latestRegistry(Injector.get(WalletState), listed);
    const { paymentId = '-', purpose, state } = registry;
    const page = `cbr_pm/transfer_registry/details/${encodeURIComponent(paymentId)}`;
    return (
      <CardInkWell class={css.registry} onTap={() => openPage(this, page, dictionary({ operation: registry }))}>
        <span class={css.purpose}>{purpose}</span>
        <span class={css.state}>{!pendingState(registryTarget(paymentId)) && this.l10nOptional(`state.${state}`)}</span>
      </CardInkWell>
    );
  };
}
