// The page that tells the customer that the wallet is closed.
import type { ComponentChildren } from 'preact';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { State } from '~/toolkit/state';
import { ResultView } from '~/wallet/widgets/result/result_view';

export class WalletCloseViewPage extends L10n(State) {
  override initState(): void {
    super.initState();
    RouterLayout.of(this)?.setTitle(this.l10n('view.title'));
  }

  build(): ComponentChildren {
    return <ResultView text={this.l10n('view.successText')} />;
  }
}
