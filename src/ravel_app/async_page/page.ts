// The base of pages: what nearly every one of them needs.
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { OnInitPage } from './on_init_page';
import { UnSubscriber } from './un_subscriber';

/**
 * Knows what it was opened with (`params`, `data`), names itself (`setTitle`), finds its texts (`l10n`), starts once
 * (`onInitPage`), and ends its `subscriptions` when it is left. Further mixins go around it: `class AboutPage extends
 * BLoC(Page)`.
 */
export abstract class Page<P = object> extends UnSubscriber(L10n(OnInitPage(RouterInfo(State)))) {
  declare readonly props: State<P>['props'];

  override initState(): void {
    super.initState();
    // It is still drawn for a moment, when somebody else may have the phone.
    routeOf(this)?.result.then(() => this.subscriptions.unsubscribe());
  }

  onInitPage(): unknown {
    return undefined;
  }
}
