// Makes the pages of one kind of payment, for its rows in the route table.
import type { Table } from '~/ravel_app/localization/merge_deep';
import { PaymentHistoryPage } from './history_page';
import type { Payment } from './payment';
import { PaymentResultPage } from './result_page';
import { PaymentSignPage } from './sign_page';

export type PaymentModule = ReturnType<typeof paymentModule>;

export function paymentModule(payment: Payment, texts: Table) {
  const { EditPage } = payment;
  return {
    texts,
    edit: () => <EditPage payment={payment} />,
    sign: () => <PaymentSignPage payment={payment} />,
    view: () => <PaymentResultPage payment={payment} />,
    historyView: () => <PaymentHistoryPage payment={payment} />,
  };
}
