// The text that says when an auto-payment is made next. The list of auto-payments shows it for each entry.
import { dateFormat, dateToText } from '~/ravel_app/date_utils/date_format';
import { calculateDateInMoth, localDate } from '~/ravel_app/date_utils/date_utils';
import type { AutoPaymentDto } from '~/wallet/core/payments/auto_payments';

const timeAndDate = dateFormat('HH:mm dd.MM.yyyy');

/**
 * Returns two lines: the kind of auto-payment, and the date of the next payment. Returns an empty text if the platform
 * has sent no date.
 */
export function nextPayDateText(
  { dayOfMonth, oneTimeDate }: Pick<AutoPaymentDto, 'dayOfMonth' | 'oneTimeDate'>,
  today = new Date(),
): string {
  if (dayOfMonth !== undefined) {
    return `Периодический\nДата следующего платежа: ${dateToText.format(nextDate(dayOfMonth, today))}`;
  }
  return oneTimeDate ? `Однократный\nДата и время платежа: ${timeAndDate.format(oneTimeDate)}` : '';
}

/**
 * Returns the next date of a monthly payment. If `dayOfMonth` is 0, or the month doesn't have this day, the payment is
 * made on the last day of the month. A payment that is due today counts as already made, unless `dayOfMonth` is 0.
 */
function nextDate(dayOfMonth: number, today: Date): Date {
  const inMonth = (month: number) => {
    const date = localDate(today.getFullYear(), month, 1);
    date.setDate(Math.min(dayOfMonth || 31, calculateDateInMoth(date)));
    return date;
  };
  const month = today.getMonth() + 1;
  const next = inMonth(month);
  return dayOfMonth !== 0 && next.getDate() <= today.getDate() ? inMonth(month + 1) : next;
}
