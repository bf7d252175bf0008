// The platform's notifications to its customers.
import * as v from 'valibot';
import { dateTimeSecondsToTimeZone, localDateFormat } from '~/ravel_app/date_utils/date_format';
import { reject } from './http';
import { type Routes, withBody, withoutBody } from './route';
import type { BankState, Customer } from './state';

export interface Notification {
  id: number;
  customer: Customer;
  date: Date;
  title: string;
  /** HTML */
  message: string;
  unread: boolean;
  /** Documents that the notification refers to. */
  actions?: { actionName: string; documentId?: string | number; documentType?: string }[];
}

export function notify(
  bank: BankState,
  customer: Customer,
  title: string,
  message: string,
  date: Date = new Date(),
): void {
  bank.notifications.push({ id: ++bank.lastId, customer, date, title, message, unread: true });
}

const day = v.optional(v.pipe(v.string(), v.isoDate()));
const count = v.pipe(v.number(), v.integer(), v.minValue(0));

export const notifications = (bank: BankState): Routes => {
  const of = (customer: Customer) => bank.notifications.filter((each) => each.customer === customer);
  return {
    // The newest notification comes first.
    'POST /cbr_pm/notification/list': withBody(
      v.strictObject({ limit: count, offset: count, search: v.nullable(v.string()), startDate: day, endDate: day }),
      ({ limit, offset, search, startDate = '', endDate = '9999' }, { customer }) =>
        of(customer)
          .filter(({ title, message, date }) => {
            const sent = localDateFormat.format(date);
            const text = `${title} ${message}`.toLowerCase();
            return text.includes(search?.toLowerCase() ?? '') && sent >= startDate && sent <= endDate;
          })
          .reverse()
          .slice(offset, offset + limit)
          .map(({ customer: _, date, ...notification }) => ({
            actions: [],
            ...notification,
            date: dateTimeSecondsToTimeZone.format(date),
            utcTime: date.toISOString(),
            type: 'WALLET',
          })),
    ),
    'POST /cbr_pm/notification/unread_count': withoutBody(({ customer }) => ({
      count: of(customer).filter(({ unread }) => unread).length,
    })),
    'POST /cbr_pm/notification/set_unread_state': withBody(
      v.strictObject({ id: v.number(), state: v.boolean() }),
      ({ id, state }, { customer }) => {
        const found = of(customer).find((each) => each.id === id);
        if (!found) return reject('not_found', 'Уведомление не найдено', { status: 404 });
        found.unread = state;
        return { success: true };
      },
    ),
    'POST /cbr_pm/notification/set_all_unread_state': withBody(
      v.strictObject({ unreadState: v.literal(false) }),
      (_, { customer }) => {
        for (const notification of of(customer)) notification.unread = false;
        return { success: true };
      },
    ),
  };
};
