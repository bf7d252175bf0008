// The page of one registry.
import type { ComponentChildren } from 'preact';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { getDetails, type TransferRegistryDto } from '~/wallet/core/transfer_registries';
import { LoadFailure, orNothing } from '~/wallet/pages/paged_list/load_failure';
import { replacePage } from '~/wallet/widgets/open_page';
import { RegistryView } from './registry_view';

const list = 'cbr_pm/transfer_registry/list';

/** The list opens it with the registry; others may know only its id. */
export class RegistryDetailsPage extends UnSubscriber(L10n(OnInitPage(RouterInfo(State)))) {
  private registry: TransferRegistryDto | undefined;
  private isLoading = false;

  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.l10n('details.title'));
    this.registry = this.params.operation as TransferRegistryDto | undefined;
    if (!this.registry) this.load();
  }

  build(): ComponentChildren {
    if (this.registry) return <RegistryView registry={this.registry} onDeleted={this.goToList} />;
    return this.isLoading ? <Spinner /> : <LoadFailure onRetry={this.load} />;
  }

  private readonly load = (): void => {
    this.isLoading = true;
    const take = (registry: TransferRegistryDto | undefined) => {
      this.registry = registry;
      this.isLoading = false;
      this.redraw();
    };
    this.subscriptions.add(orNothing(getDetails(String(this.params.id))).subscribe(take));
    this.redraw();
  };

  private readonly goToList = (): void => {
    const route = routeOf(this);
    if (route?.below?.settings.name === list) route.close();
    else replacePage(this, list).catch(console.error);
  };
}
