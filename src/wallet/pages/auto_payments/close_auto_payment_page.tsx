// The page on which the customer cancels an auto-payment.
import type { ComponentChildren } from 'preact';
import { type Observable, tap } from 'rxjs';
import { Title, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { Injector } from '~/ravel_app/injector/injector';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { routeOf } from '~/toolkit/route_view';
import { cancelAutoPayment } from '~/wallet/core/auto_payments';
import { WalletState } from '~/wallet/core/wallet_state';
import { OperationPage } from '~/wallet/pages/wallet_management/operation_page';
import { PetitionView } from '~/wallet/widgets/result/petition_view';
import { closeAutoPaymentPages } from './close_auto_payment_pages';

/** Opened with the platform's id of the auto-payment. */
export class CloseAutoPaymentPage extends UnSubscriber(OperationPage) {
  readonly successSetting = undefined;
  blocs = () => [new CloseAutoPaymentView(this), new CloseAutoPaymentSuccessView(this)];

  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.text('title'));
    this.subscriptions.add(this.consent.valueChanges.subscribe(() => this.redraw()));
  }

  run(): Observable<unknown> {
    return cancelAutoPayment(String(this.params.id)).pipe(tap(closeAutoPaymentPages));
  }

  showResult(): void {
    this.bloc = CloseAutoPaymentSuccessView;
  }

  readonly text = (key: string) => this.l10n(`close_auto_payment.${key}`);
}

class CloseAutoPaymentView extends BLocBuilder<CloseAutoPaymentPage> {
  build(): ComponentChildren {
    const { state } = this;
    const { text, consent } = state;
    const buttons = (
      <>
        <UiErrors theme={{ hideEmpty: true }} />
        <UiButton loading={state.busy} onPressed={consent.value ? state.start : undefined}>
          {text('okBtn')}
        </UiButton>
        <UiButton variant="light" onPressed={() => routeOf(state)?.close()}>
          {text('cancelBtn')}
        </UiButton>
      </>
    );
    return (
      <FormDocumentScaffold buttons={buttons}>
        <Title>{text('warning')}</Title>
        {['text1', 'text2', 'text3'].map((key) => (
          <div key={key}>{text(key)}</div>
        ))}
        <WidgetBlock rowSpacing showErrors={false}>
          <UiCheckbox name="checkKey" control={consent}>
            {text('agreeCheck')}
          </UiCheckbox>
        </WidgetBlock>
      </FormDocumentScaffold>
    );
  }
}

class CloseAutoPaymentSuccessView extends BLocBuilder<CloseAutoPaymentPage> {
  build(): ComponentChildren {
    const { text, params } = this.state;
    const wallet = params.walletId ?? Injector.get(WalletState).getLastWalletState()?.id ?? 0;
    return (
      <PetitionView
        flow="cbr_pm/"
        hasFieldsDetails={false}
        titleText={text('successText')}
        buttonText={text('successBtn')}
        nextRoute={`cbr_pm/details/${encodeURIComponent(String(wallet))}`}
      />
    );
  }
}
