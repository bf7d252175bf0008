// The tab of the wallet's page that lists the customer's auto-payments.
import type { ComponentChildren } from 'preact';
import { finalize, Subscription } from 'rxjs';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { CardInkWell } from '~/ravel_app/controls/spinner/card_ink_well';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { EventService } from '~/ravel_app/event/event_service';
import { ServerErrorList } from '~/ravel_app/forms/form_error';
import { Icon } from '~/ravel_app/icons/icon';
import { Injector } from '~/ravel_app/injector/injector';
import { getErrorMessage } from '~/ravel_app/localization/error_message';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { Toast } from '~/ravel_app/toast/toast';
import { dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import { type AutoPaymentDto, getSetList } from '~/wallet/core/auto_payments';
import { CbrPmDetailsTheme } from '~/wallet/pages/cbr_pm_details/cbr_pm_details_theme';
import { linkList } from '~/wallet/pages/cbr_pm_details/link_list';
import { LoadFailure } from '~/wallet/pages/paged_list/load_failure';
import { openPage } from '~/wallet/widgets/open_page';
import css from './auto_payments_page.module.css';
import { nextPayDateText } from './next_pay_date';

export class AutoPaymentsPage extends UnSubscriber(L10n(OnInitPage(RouterInfo(State)))) {
  /** Nothing while they are being loaded, and when that has failed. */
  private payments: readonly AutoPaymentDto[] | undefined;
  private isLoading = true;
  private loading = Subscription.EMPTY;

  onInitPage(): void {
    this.load();
    const changes = Injector.get(EventService).getEvent('afterUpdateAutoPayments');
    this.subscriptions.add(changes.subscribe(this.load));
  }

  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    const wallet = encodeURIComponent(String(this.params.id));
    return (
      <div class={css.page}>
        {linkList([{ icon: 'plus', title: 'Новый автоперевод', route: `cbr_pm/auto_payment_create/${wallet}` }])}
        <h2 class={css.title} style={theme.titleTextStyle}>
          Запланированные платежи
        </h2>
        {this.isLoading ? <Spinner /> : this.list()}
      </div>
    );
  }

  private list(): ComponentChildren {
    const { payments } = this;
    if (!payments) return <LoadFailure onRetry={this.load} />;
    if (payments.length === 0) return <p class={css.none}>Не найдены автопереводы</p>;
    return (
      <ul class={css.payments}>
        {payments.map((payment) => (
          <li key={payment.id}>
            <AutoPaymentItem payment={payment} onTap={() => this.open(payment)} />
          </li>
        ))}
      </ul>
    );
  }

  private open(operation: AutoPaymentDto): void {
    const wallet = encodeURIComponent(String(this.params.id));
    openPage(this, `cbr_pm/auto_payment_details/${wallet}`, dictionary<unknown>({ operation }));
  }

  private readonly load = (): void => {
    this.loading.unsubscribe();
    this.isLoading = true;
    this.payments = undefined;
    this.redraw();
    const done = () => {
      this.isLoading = false;
      this.redraw();
    };
    const show = (payments: readonly AutoPaymentDto[]) => {
      this.payments = payments;
    };
    this.loading = getSetList().pipe(finalize(done)).subscribe({ next: show, error: this.fail });
    this.subscriptions.add(this.loading);
  };

  private readonly fail = (failure: unknown): void => {
    const { code, message } = failure instanceof ServerErrorList ? failure : { code: 'autopayments' };
    Toast.of(this).show(getErrorMessage(this, { code, field: 'common', message: message ?? 'Ошибка' }));
  };
}

class AutoPaymentItem extends State<{ payment: AutoPaymentDto; onTap(): void }> {
  build(): ComponentChildren {
    const { payment, onTap } = this.props;
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    return (
      <CardInkWell class={css.payment} onTap={onTap}>
        <span class={css.icon} style={{ ...CbrPmDetailsTheme.style(theme), ...theme.actionIconDecoration }}>
          <Icon name="payment" size={theme.actionIconSize} />
        </span>
        <span class={css.what}>
          <b class={css.payee}>{payment.pam}</b>
          <span class={css.when}>{nextPayDateText(payment)}</span>
        </span>
        <b>
          <UiAmount
            amount={payment.amount}
            currency={payment.currency ?? 'RUB'}
            theme={{ fontSize: null, fontWeight: null }}
          />
        </b>
      </CardInkWell>
    );
  }
}
