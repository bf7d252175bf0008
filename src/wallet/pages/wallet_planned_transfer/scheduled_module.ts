// The transfer that is made once, later, as a kind of payment.
import {
  type DateFormat,
  dateFormat,
  dateTimeSecondsToTimeZone,
  dateTimeToText,
  dateToText,
} from '~/ravel_app/date_utils/date_format';
import type { Dictionary } from '~/toolkit/dictionary';
import { plannedTransfer } from './planned_transfer';
import { ScheduledTransferEditPage } from './scheduled_edit_page';
import { scheduledTexts as texts } from './texts';

const fireDate = (format: DateFormat) => (fields: Dictionary) => {
  const date = dateTimeSecondsToTimeZone.parse(String(fields.fireDate));
  return date ? format.format(date) : '';
};

export const walletScheduledTransferModule = plannedTransfer({
  EditPage: ScheduledTransferEditPage,
  texts,
  walletFaults: ['wallet_blocked', 'wallet_close'],
  when: [
    { label: 'fireDate', value: fireDate(dateToText) },
    { label: 'timeHour', value: fireDate(dateFormat('HH:mm')) },
  ],
  resultWhen: [{ label: 'fireDateView', value: fireDate(dateTimeToText) }],
});
