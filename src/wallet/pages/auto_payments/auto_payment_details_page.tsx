// One auto-payment as the platform has it, and what can be done about it.
import type { ComponentChildren } from 'preact';
import { ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { dateFormat, dateToString, dateToText } from '~/ravel_app/date_utils/date_format';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import type { AutoPaymentDto } from '~/wallet/core/auto_payments';
import { type LinkRowItem, linkList } from '~/wallet/pages/cbr_pm_details/link_list';

/** The list opens it with the auto-payment. */
export class AutoPaymentDetailsPage extends L10n(OnInitPage(RouterInfo(State))) {
  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.text('history'));
  }

  build(): ComponentChildren {
    const { payment, text } = this;
    const { status, name, setDateTime, amount, fromWalletId, toWalletId, pam, purpose } = payment;
    const row = (label: string, value = '') => (
      <ViewBlock key={label} label={text(`operation.${label}`)} value={value} />
    );
    const actions = linkList([
      { icon: 'edit', title: text('edit'), ...this.change() },
      {
        icon: 'cancel',
        title: text('cancel'),
        route: `cbr_pm/close_auto_payment/${encodeURIComponent(payment.id ?? '')}`,
      },
    ]);
    return (
      <FormDocumentScaffold buttons={actions}>
        {row('status', this.l10nOptional(`auto_payment.auto_payment_state.${status}`))}
        {row('name', name)}
        {row('dateTime', dateToString(setDateTime))}
        <ViewBlock label={text('operation.amount')} type="amount" value={amount} currency="RUB" />
        {row('fromWalletId', fromWalletId)}
        {row('toWalletId', toWalletId)}
        {row('PAM', pam)}
        {row('purpose', purpose)}
        {this.schedule().map(([label, value]) => row(label, value))}
      </FormDocumentScaffold>
    );
  }

  private get payment(): AutoPaymentDto {
    return this.params.operation as AutoPaymentDto;
  }

  private schedule(): [label: string, value: string][] {
    const { dayOfMonth, oneTimeDate } = this.payment;
    if (dayOfMonth === 0) return [['dayOfMonth', this.text('operation.endOfMonth')]];
    if (dayOfMonth) return [['dayOfMonth', this.text('operation.monthDay', { day: String(dayOfMonth) })]];
    if (!oneTimeDate) return [];
    return [
      ['timeDate', dateToText.format(oneTimeDate)],
      ['timeHour', dateFormat('HH:mm').format(oneTimeDate)],
    ];
  }

  /** Where it is changed: on the page of its kind, from its document if the bank has that. */
  private change(): Pick<LinkRowItem, 'route' | 'args'> {
    const { payment } = this;
    if (!payment.createByCurrentIntermediary) return { route: 'cbr_pm/autopayments_only_owner_warning' };
    const { fromWalletId: walletId, petitionId, oneTimeDate, dayOfMonth } = payment;
    const isOnce = oneTimeDate && dayOfMonth === undefined;
    const code = isOnce ? 'wallet_set_scheduled' : 'wallet_set_periodic';
    if (petitionId !== undefined) {
      return { route: `petition/${code}/from/${code}_${petitionId}`, args: dictionary<unknown>({ walletId }) };
    }
    const args = dictionary<unknown>({ walletId, operation: payment });
    return { route: `petition/${code}/create_exist/${encodeURIComponent(walletId ?? '')}`, args };
  }

  private readonly text = (key: string, args?: { day: string }) => this.l10n(`auto_payment.${key}`, args);
}
