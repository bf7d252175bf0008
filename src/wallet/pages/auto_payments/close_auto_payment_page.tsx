// The page on which the customer cancels an auto-payment.
import type { ComponentChildren } from 'preact';
import { finalize } from 'rxjs';
import { Title, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { BLoC, BLocBuilder } from '~/ravel_app/async_page/bloc';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormErrors } from '~/ravel_app/forms/form_errors';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { cancelAutoPayment } from '~/wallet/core/auto_payments';
import { cbrMapErrors } from '~/wallet/core/wallet_errors';
import { WalletState } from '~/wallet/core/wallet_state';
import { PetitionView } from '~/wallet/widgets/result/petition_view';
import { closeAutoPaymentPages } from './close_auto_payment_pages';

const Base = UnSubscriber(L10n(BLoC(OnInitPage(FormErrors(ElementsRef(RouterInfo(State)))))));

/** Opened with the platform's id of the auto-payment. */
export class CloseAutoPaymentPage extends Base {
  readonly agreement = new FormControl(false);
  readonly busy = new FormControl(false);
  blocs = () => [new CloseAutoPaymentView(this), new CloseAutoPaymentSuccessView(this)];

  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.text('title'));
    this.subscriptions.add(this.agreement.valueChanges.subscribe(() => this.redraw()));
  }

  /** Whoever leaves the page doesn't stop it: the platform may have done it already, and that must become known here. */
  readonly cancel = (): void => {
    this.clearErrors();
    this.busy.setValue(true);
    const done = () => {
      closeAutoPaymentPages();
      this.bloc = CloseAutoPaymentSuccessView;
    };
    cancelAutoPayment(String(this.params.id))
      .pipe(finalize(() => this.busy.setValue(false)))
      .subscribe({ next: done, error: (failure) => this.rejectArr(cbrMapErrors(failure)) });
  };

  readonly text = (key: string) => this.l10n(`close_auto_payment.${key}`);
}

class CloseAutoPaymentView extends BLocBuilder<CloseAutoPaymentPage> {
  build(): ComponentChildren {
    const { state } = this;
    const { text, agreement } = state;
    const buttons = (
      <>
        <UiErrors theme={{ hideEmpty: true }} />
        <UiButton loading={state.busy} onPressed={agreement.value ? state.cancel : undefined}>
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
          <UiCheckbox name="checkKey" control={agreement}>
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
