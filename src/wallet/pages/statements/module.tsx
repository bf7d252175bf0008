// The pages of ordered statements for the route table, keyed by the code of the statement's document.
import type { JsonObject } from '~/host/json';
import { dateTimeSecondsToTimeZone, dateToText } from '~/ravel_app/date_utils/date_format';
import type { Dictionary } from '~/toolkit/dictionary';
import type { ViewRow } from '~/wallet/widgets/view_rows/view_rows';
import { OrderHistoryPage } from './order_history_page';
import { OrderedPage } from './ordered_page';
import { orderTexts } from './texts';

type Row = ViewRow<Dictionary>;

const field = (label: string): Row => ({ label, optional: true });
const day = (label: string): Row => ({
  label,
  value: ({ [label]: written }) => {
    const date = dateTimeSecondsToTimeZone.parse(String(written));
    return date ? dateToText.format(date) : written || undefined;
  },
  optional: true,
});
const accountType: Row = { label: 'accountType', names: 'accountType', optional: true };

const statement = (texts: JsonObject, rows: readonly Row[]) => ({
  texts,
  view: () => <OrderedPage />,
  historyView: () => <OrderHistoryPage rows={rows} />,
});

export const statements = {
  wallet_order_notice: statement(orderTexts.wallet_order_notice, [field('walletId'), day('fromDate'), day('toDate')]),
  wallet_order_report_account: statement(orderTexts.wallet_order_report_account, [accountType]),
  wallet_order_report_balance: statement(orderTexts.wallet_order_report_balance, [
    field('walletId'),
    day('reportingDate'),
  ]),
  wallet_order_report: statement(orderTexts.wallet_order_report, [field('linkedOperationId')]),
};
