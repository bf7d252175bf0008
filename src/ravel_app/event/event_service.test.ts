// Events are delivered asynchronously, and only to the subscribers at the time of sending.
import { expect, test } from 'vitest';
import { type EventCode, EventService } from './event_service';

test('delivers events asynchronously, in order, and only to those who have already subscribed', async () => {
  const events = new EventService();
  const log: unknown[] = [];
  const listen = (name: string, code: EventCode) => events.getEvent(code).subscribe((data) => log.push([name, data]));
  events.next('logout', { 401: true });
  listen('first', 'logout');
  const leaving = listen('leaving', 'logout');
  listen('other', 'updateWallet');
  events.next('logout', { 401: true });
  events.next('updateWallet');
  listen('late', 'logout');
  leaving.unsubscribe();
  expect(log).toEqual([]);
  await new Promise((resolve) => setTimeout(resolve));
  expect(log).toEqual([
    ['first', { 401: true }],
    ['other', {}],
  ]);
});
