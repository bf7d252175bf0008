// The base class of pages, with everything that nearly every page needs.
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { OnInitPage } from './on_init_page';
import { UnSubscriber } from './un_subscriber';

/**
 * Gives a page its arguments (`params`, `data`), its title (`setTitle`), its texts (`l10n`), a method that runs once at
 * the start (`onInitPage`), and `subscriptions` that end when the page is closed. Apply further mixins to `Page`, as in
 * `class AboutPage extends BLoC(Page)`.
 */
export abstract class Page<P = object> extends UnSubscriber(L10n(OnInitPage(RouterInfo(State)))) {
  declare readonly props: State<P>['props'];

  override initState(): void {
    super.initState();
    // End the subscriptions as soon as the page is closed. `dispose` would be too late: it runs after the closing
    // animation, when another customer may already be signed in.
    routeOf(this)?.result.then(() => this.subscriptions.unsubscribe());
  }

  onInitPage(): unknown {
    return undefined;
  }
}
