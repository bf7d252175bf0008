// When the customer is warned that the session is about to end, and when the host is asked to prolong the session. How
// the session ends is tested in vesk_fl/native/host_channel.test.tsx.
import { afterEach, expect, test, vi } from 'vitest';
import { Config } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { CheckExpiresSessionService } from './check_expires_session';
import { CustomerService } from './customers/customer_service';

afterEach(() => {
  vi.useRealTimers();
  Injector.rootProviders.clear();
});

test('warns the customer two minutes before the session ends, and activity delays the warning', async () => {
  vi.useFakeTimers({ now: 0 });
  const events = new EventService();
  const config = new Config([['web.session.max.age.time', 180_000]]);
  Injector.rootProviders.set(EventService, events).set(Config, config);
  Injector.rootProviders.set(CustomerService, { customers: [{}] });
  const warnings: number[] = [];
  const asked: number[] = [];
  class Service extends CheckExpiresSessionService {
    protected override serverState(): void {
      asked.push(Date.now() / 1000);
    }
    protected override sessionExpireShowDialog(): void {
      warnings.push(Date.now() / 1000);
    }
  }
  const service = new Service();
  service.postConstruct();
  service.renew();
  service.updateSessionServerState();
  await vi.advanceTimersByTimeAsync(50_000);
  // Activity is debounced: it counts two seconds after the last event.
  service.activity.next('a key');
  await vi.advanceTimersByTimeAsync(1000);
  service.activity.next('another');
  await vi.advanceTimersByTimeAsync(62_000);
  expect(warnings).toEqual([113]);
  events.next('changeServerState', { state: 'authorized' });
  await vi.advanceTimersByTimeAsync(10_000);
  events.next('changeServerState', { state: 'add_authorized' });
  events.next('changeServerState', {});
  await vi.advanceTimersByTimeAsync(50_000);
  expect(warnings).toEqual([113, 173]);
  // The bank doesn't notice activity in the module, so the host is asked to prolong the bank's session before it ends.
  expect(asked).toEqual([120]);
  config.set('web.session.max.age.time', 124_000);
  service.prolongate();
  await vi.advanceTimersByTimeAsync(60_000);
  events.next('changeServerState', { state: 'not_authorized' });
  await vi.advanceTimersByTimeAsync(200_000);
  expect([warnings.length, service.active]).toEqual([2, false]);
});

test('asks the host to prolong the session before it ends, even if the phone clock is set back', async () => {
  vi.useFakeTimers();
  Injector.rootProviders.set(Config, new Config([['web.session.max.age.time', 180_000]]));
  Injector.rootProviders.set(CustomerService, { customers: [{}] });
  const ask = vi.fn();
  class Service extends CheckExpiresSessionService {
    protected override serverState = ask;
  }
  const service = new Service();
  service.renew();
  service.updateSessionServerState();
  vi.setSystemTime(Date.now() - 100_000);
  vi.advanceTimersByTime(121_000);
  expect(ask).toHaveBeenCalledOnce();
  service.stopTimer();
});
