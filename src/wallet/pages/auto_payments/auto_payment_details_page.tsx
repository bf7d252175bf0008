// Shows one auto-payment, with links to change or cancel it.
import type { ComponentChildren } from 'preact';
import { WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Page } from '~/ravel_app/async_page/page';
import { dateFormat, dateToString } from '~/ravel_app/date_utils/date_format';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { dictionary } from '~/toolkit/dictionary';
import { routeOf } from '~/toolkit/route_view';
import type { AutoPaymentDto } from '~/wallet/core/payments/auto_payments';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import { LinkList, type LinkRowItem } from '~/wallet/widgets/link_list/link_list';
import { type ViewRow, viewRows } from '~/wallet/widgets/view_rows/view_rows';

const shortTime = dateFormat('HH:mm');
const prefix = 'auto_payment.operation.';

/** Whether the payment is made only once, at a set time. All other auto-payments are made every month. */
const isOnce = ({ oneTimeDate, dayOfMonth }: AutoPaymentDto) => oneTimeDate !== undefined && dayOfMonth === undefined;

const rows: readonly ViewRow<AutoPaymentDto>[] = [
  {
    label: 'status',
    value: ({ status }, l10n) => (status === 'ACTV' ? l10n('auto_payment.auto_payment_state.ACTV') : ''),
  },
  { label: 'name', otherwise: '' },
  { label: 'dateTime', value: ({ setDateTime }) => dateToString(setDateTime) },
  { label: 'amount', as: 'amount' },
  { label: 'fromWalletId', otherwise: '' },
  { label: 'toWalletId', otherwise: '' },
  { label: 'PAM', field: 'pam', otherwise: '' },
  { label: 'purpose', otherwise: '' },
  {
    label: 'dayOfMonth',
    value: ({ dayOfMonth }, l10n) =>
      dayOfMonth === 0 ? l10n(`${prefix}endOfMonth`) : l10n(`${prefix}monthDay`, { day: String(dayOfMonth) }),
    when: ({ dayOfMonth }) => dayOfMonth !== undefined,
  },
  { label: 'timeDate', value: ({ oneTimeDate }) => dateToString(oneTimeDate), when: isOnce },
  { label: 'timeHour', value: ({ oneTimeDate }) => oneTimeDate && shortTime.format(oneTimeDate), when: isOnce },
];

/** Expects the auto-payment as the argument "operation". Without this argument, the page closes. */
export class AutoPaymentDetailsPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('auto_payment.history'));
    if (!this.params.operation) routeOf(this)?.close();
  }

  build(): ComponentChildren {
    const payment = this.params.operation as AutoPaymentDto | undefined;
    if (!payment) return null;
    const { id = '', petitionId } = payment;
    const cancellation = {
      route: `cbr_pm/close_auto_payment/${encodeURIComponent(id)}`,
      args: dictionary({ petitionId }),
    };
    const actions = [
      { icon: 'edit', title: this.l10n('auto_payment.edit'), ...editLink(payment) },
      { icon: 'cancel', title: this.l10n('auto_payment.cancel'), ...cancellation },
    ];
    const links = <LinkList links={actions} isSpaced />;
    const { autoPayWithScroll } = CascadeTheme.of(this, CbrPmDetailsTheme);
    return (
      <FormDocumentScaffold buttons={!autoPayWithScroll && links}>
        {viewRows(this, rows, payment, [prefix])}
        {autoPayWithScroll && <WidgetBlock columnSpan={2}>{links}</WidgetBlock>}
      </FormDocumentScaffold>
    );
  }
}

/**
 * Returns the link to the form that changes the auto-payment. The form is filled in from the auto-payment's petition,
 * if there is one. Values that are missing there come from `payment`. An auto-payment that was created through another
 * bank can't be changed, so its link opens a warning.
 */
function editLink(payment: AutoPaymentDto): Pick<LinkRowItem, 'route' | 'args'> {
  const { createByCurrentIntermediary, fromWalletId: walletId, petitionId } = payment;
  if (!createByCurrentIntermediary) return { route: 'cbr_pm/autopayments_only_owner_warning' };
  const code = isOnce(payment) ? 'wallet_set_scheduled' : 'wallet_set_periodic';
  const page = petitionId ? `from/${code}_${petitionId}` : `create_exist/${encodeURIComponent(walletId ?? '')}`;
  return { route: `petition/${code}/${page}`, args: dictionary<unknown>({ walletId, operation: payment }) };
}
