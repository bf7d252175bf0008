// The page that tells the customer of a payment that is made.
import type { ComponentChildren, ComponentProps } from 'preact';
import { WalletPetition } from '~/morvel_core/petitions/petition_service';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import type { Dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import { refreshMoney } from '~/wallet/core/wallet/refresh_money';
import { PetitionView } from '~/wallet/widgets/result/petition_view';
import { viewRows } from '~/wallet/widgets/view_rows/view_rows';
import type { PaymentProps } from './payment';

export class PaymentResultPage extends UnSubscriber(L10n(OnInitPage(RouterInfo(State<PaymentProps>)))) {
  /** The document's, once they are there. The payment is made also when they can't be read. */
  private fields: Dictionary | undefined;

  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.l10n(this.props.payment.title));
    refreshMoney();
    const service = Injector.get(WalletPetition);
    const info = service.petitionInfo(String(this.data.code), String(this.params.id));
    const show = ({ fields }: { fields?: Dictionary }) => {
      this.fields = fields;
      this.redraw();
    };
    this.subscriptions.add(info.subscribe({ next: show, error: console.warn }));
  }

  build(): ComponentChildren {
    const { fields } = this;
    const { signRows, resultRows = signRows } = this.props.payment;
    return (
      <PetitionView
        nextRoute={`cbr_pm/details/${encodeURIComponent(String(this.params.walletId ?? 0))}`}
        hasFieldsDetails={fields !== undefined}
        specificBody={fields && viewRows(this, resultRows, fields)}
        {...this.viewProps()}
      />
    );
  }

  /** What a kind of payment shows or does besides. */
  protected viewProps(): Partial<ComponentProps<typeof PetitionView>> {
    return {};
  }
}
