import { expect, test } from 'vitest';
import { localDateFormat } from '~/ravel_app/date_utils/date_format';
import { nextPayDateText } from './next_pay_date';

test.each([
  [15, '2027-03-14', '15.03.2027'],
  [15, '2027-03-15', '15.04.2027'],
  [15, '2026-12-20', '15.01.2027'],
  [31, '2027-04-05', '30.04.2027'],
  [31, '2027-04-30', '31.05.2027'],
  [30, '2027-01-30', '28.02.2027'],
  [0, '2027-02-03', '28.02.2027'],
  [0, '2026-12-31', '31.12.2026'],
])('a monthly payment on day %i, viewed on %s, is next made on %s', (dayOfMonth, today, next) => {
  const text = nextPayDateText({ dayOfMonth }, localDateFormat.parse(today));
  expect(text).toBe(`Периодический\nДата следующего платежа: ${next}`);
});

test('shows the date and time of a payment that is made only once, or no text if the date is unknown', () => {
  const text = nextPayDateText({ oneTimeDate: new Date(2027, 0, 5, 9) });
  expect([text, nextPayDateText({})]).toEqual(['Однократный\nДата и время платежа: 09:00 05.01.2027', '']);
});
