// Tells the customer why there will be no payment.
import type { ComponentChildren } from 'preact';
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { L10n } from '~/ravel_app/localization/l10n';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import { type Context, State } from '~/toolkit/state';
import css from './notice.module.css';

/** Closes the sheet or dialog in which it stands. */
class Notice extends L10n(State<{ title?: string; text: string }>) {
  build(): ComponentChildren {
    const { title, text } = this.props;
    return (
      <div class={css.notice} role="alert">
        {title && <h1 class={css.title}>{title}</h1>}
        <p class={css.text}>{text}</p>
        <UiButton onPressed={() => routeOf(this)?.close()}>{this.l10n('backDialogBtn')}</UiButton>
      </div>
    );
  }
}

/** The sheet for a customer without a wallet. */
export class WalletC2bTransferErrorModalPage extends L10n(State) {
  build(): ComponentChildren {
    return <Notice title={this.l10n('walletNotOpenTitle')} text={this.l10n('walletNotOpenInfo')} />;
  }
}

/** Settles when the customer has closed it. */
export async function showErrorDialog(page: Context, message: string): Promise<void> {
  await navigatorOf(page).push(dialogRoute(page, () => <Notice text={message} />, { dismissible: true }));
}
