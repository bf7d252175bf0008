// Tells a customer without a wallet that the payment isn't possible.
import type { ComponentChildren } from 'preact';
import { Page } from '~/ravel_app/async_page/page';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { routeOf } from '~/toolkit/route_view';
import css from './notice.module.css';

export class WalletC2bTransferErrorModalPage extends Page {
  build(): ComponentChildren {
    const { l10n } = this;
    return (
      <div class={css.notice} role="alert">
        <h1>{l10n('walletNotOpenTitle')}</h1>
        <p>{l10n('walletNotOpenInfo')}</p>
        <UiButton onPressed={() => routeOf(this)?.close()}>{l10n('backDialogBtn')}</UiButton>
      </div>
    );
  }
}
