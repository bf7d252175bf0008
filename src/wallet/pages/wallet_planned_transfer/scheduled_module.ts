// Definition of the scheduled transfer: a payment that the platform makes once, at the time that the customer sets.
import { dateFormat, dateTimeSecondsToTimeZone } from '~/ravel_app/date_utils/date_format';
import type { Dictionary } from '~/toolkit/dictionary';
import { plannedTransfer } from './planned_transfer';
import { ScheduledTransferEditPage } from './scheduled_edit_page';
import { scheduledTexts as texts } from './texts';

const hourAndMinute = dateFormat('HH:mm');
const moment = ({ fireDate }: Dictionary) => dateTimeSecondsToTimeZone.parse(String(fireDate));
const hour = (fields: Dictionary) => {
  const date = moment(fields);
  return date && hourAndMinute.format(date);
};

export const walletScheduledTransferModule = plannedTransfer({
  EditPage: ScheduledTransferEditPage,
  texts,
  walletFaults: ['wallet_blocked', 'wallet_close'],
  when: [
    { label: 'fireDate', value: moment, as: 'date' },
    { label: 'timeHour', value: hour },
  ],
  resultWhen: [{ label: 'fireDateView', value: moment }],
});
