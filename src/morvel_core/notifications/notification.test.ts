// How a notification is read, and which date it shows.
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { notificationSchema } from './notification';

const written = new Date(2024, 2, 5, 10, 30);
const exact = new Date(Date.UTC(2024, 2, 5, 7, 30));

test.each([
  ['2024-03-05T10:30:00.000+03:00', undefined, written, written],
  ['2024-03-05T10:30:00.000+03:00', '2024-03-05T07:30:00Z', written, exact],
  ['2024-03-05T04:30:00-03:00', null, exact, exact],
  ['2024-03-05T10:30:00', undefined, written, written],
  ['2024-03-05', undefined, new Date(2024, 2, 5), new Date(2024, 2, 5)],
  [null, '2024-03-05T07:30:00Z', undefined, exact],
])('reads the date %s with the UTC time %s', (date, utcTime, asWritten, inUtc) => {
  const read = [false, true].map((useUtcTime) => v.parse(notificationSchema(useUtcTime), { date, utcTime }).date);
  expect(read).toEqual([asWritten, inUtc]);
});

test('reads a notification and its actions, and ignores unknown values', () => {
  const action = { actionName: 'gotoPeriodic', documentId: 17, documentType: null, linkedId: 3 };
  const json = {
    id: 5,
    title: 'Перевод',
    unread: true,
    eventType: 'messageReceived',
    eventData: 'no JSON',
    actions: [action],
  };
  expect(v.parse(notificationSchema(true), json)).toEqual({
    id: 5,
    title: 'Перевод',
    unread: true,
    eventType: 'messageReceived',
    actions: [{ actionName: 'gotoPeriodic', documentId: '17' }],
  });
  const invalid = v.parse(notificationSchema(true), { eventType: 'MessageReceived', date: 'вчера' });
  expect([invalid.eventType, invalid.date, invalid.actions]).toEqual([undefined, undefined, []]);
  for (const odd of [{ id: '5' }, { actions: ['none'] }]) {
    expect(v.is(notificationSchema(true), odd)).toBe(false);
  }
});
