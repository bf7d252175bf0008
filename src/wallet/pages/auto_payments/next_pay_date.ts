// When an auto-payment is made next, as the list tells it.
import { dateFormat, dateToText } from '~/ravel_app/date_utils/date_format';
import { calculateDateInMoth, localDate } from '~/ravel_app/date_utils/date_utils';
import type { AutoPaymentDto } from '~/wallet/core/payments/auto_payments';

const timeAndDate = dateFormat('HH:mm dd.MM.yyyy');

/** In two lines. Empty when the platform tells no date. */
export function nextPayDateText(
  { dayOfMonth, oneTimeDate }: Pick<AutoPaymentDto, 'dayOfMonth' | 'oneTimeDate'>,
  today = new Date(),
): string {
  if (dayOfMonth !== undefined) {
    return `Периодический\nДата следующего платежа: ${dateToText.format(nextDate(dayOfMonth, today))}`;
  }
  return oneTimeDate ? `Однократный\nДата и время платежа: ${timeAndDate.format(oneTimeDate)}` : '';
}

/** A month without the day has its payment on the last one. What is due today counts as done. */
function nextDate(dayOfMonth: number, today: Date): Date {
  const inMonth = (month: number) => {
    const first = localDate(today.getFullYear(), month, 1);
    first.setDate(Math.min(dayOfMonth || 31, calculateDateInMoth(first)));
    return first;
  };
  const month = today.getMonth() + 1;
  const next = inMonth(month);
  return dayOfMonth !== 0 && next.getDate() <= today.getDate() ? inMonth(month + 1) : next;
}
