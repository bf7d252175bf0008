// The page of one registry.
import type { ComponentChildren } from 'preact';
import { EMPTY, of } from 'rxjs';
import { Page } from '~/ravel_app/async_page/page';
import { routeOf } from '~/toolkit/route_view';
import { getDetails, type TransferRegistryDto } from '~/wallet/core/payments/transfer_registries';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';
import { Loaded } from '~/wallet/widgets/loaded';
import { replacePage } from '~/wallet/widgets/open_page';
import { RegistryView } from './registry_view';

const list = 'cbr_pm/transfer_registry/list';

/** The list passes the registry as the argument "operation". Other pages may pass only its id. */
export class RegistryDetailsPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('details.title'));
  }

  build(): ComponentChildren {
    const { operation, id } = this.params;
    const given = operation as TransferRegistryDto | undefined;
    // Registries in the bank's list may lack their payments. If so, the whole registry has to be loaded.
    const isComplete = given && (given.transferInformation.length > 0 || !given.paymentId);
    const load = (wallet: WalletState) => {
      if (isComplete) return of(given);
      return id === undefined ? EMPTY : getDetails(wallet, String(id));
    };
    return (
      <Loaded load={load} builder={(registry) => <RegistryView registry={registry} onDeleted={this.goToList} />} />
    );
  }

  private readonly goToList = (): void => {
    const route = routeOf(this);
    if (route?.below?.settings.name === list) route.close();
    else replacePage(this, list);
  };
}
