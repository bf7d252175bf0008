// The page of one registry.
import type { ComponentChildren } from 'preact';
import { of } from 'rxjs';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { getDetails, type TransferRegistryDto } from '~/wallet/core/payments/transfer_registries';
import { Loaded } from '~/wallet/widgets/loaded';
import { replacePage } from '~/wallet/widgets/open_page';
import { RegistryView } from './registry_view';

const list = 'cbr_pm/transfer_registry/list';

/** The list opens it with the registry; others may know only its id. */
export class RegistryDetailsPage extends L10n(RouterInfo(State)) {
  override initState(): void {
    super.initState();
    RouterLayout.of(this)?.setTitle(this.l10n('details.title'));
  }

  build(): ComponentChildren {
    const { operation, id } = this.params;
    const load = () => (operation ? of(operation as TransferRegistryDto) : getDetails(String(id)));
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
