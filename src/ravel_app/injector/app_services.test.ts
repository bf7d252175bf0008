// Deferred services, whose code is loaded later than that of the other services. Here the first attempt to load it
// fails.
import { afterEach, expect, test, vi } from 'vitest';
import { AppServices } from './app_services';
import { Injector } from './injector';
import { provide, serviceKey } from './provider';

afterEach(() => {
  vi.useRealTimers();
  Injector.rootProviders.clear();
});

const [early, late] = [serviceKey('early'), serviceKey('late')];
const found = () => [Injector.find(early), Injector.find(late)];

function servicesWithoutConnection() {
  vi.spyOn(console, 'warn').mockReturnValue();
  const load = vi.fn(async () => [provide(late, () => 'late')]).mockRejectedValueOnce(new Error('offline'));
  return new AppServices([provide(early, () => 'early'), load]);
}

test('if the deferred services are needed at the start, the application retries until they are loaded', async () => {
  vi.useFakeTimers();
  const starting = servicesWithoutConnection().start({ all: true });
  await vi.advanceTimersByTimeAsync(2499);
  expect(found()).toEqual([undefined, undefined]);
  await vi.advanceTimersByTimeAsync(1);
  await starting;
  expect(found()).toEqual(['early', 'late']);
});

test('if the deferred services fail to load after the start, loading them can be retried', async () => {
  const services = servicesWithoutConnection();
  await services.start();
  await expect(services.complete()).rejects.toThrow('offline');
  expect(found()).toEqual(['early', undefined]);
  await services.complete();
  expect(found()).toEqual(['early', 'late']);
});
