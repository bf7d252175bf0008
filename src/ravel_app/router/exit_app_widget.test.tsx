import { createRef } from 'preact';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Device } from '~/host/device';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { mount, settled } from '~standin/driver/mount';
import { ExitAppWidget } from './exit_app_widget';

afterEach(() => {
  Injector.rootProviders.clear();
  vi.restoreAllMocks();
});

test('with the exit guard, the back button closes the module only if it is pressed twice within a second', async () => {
  const closeScreen = vi.fn();
  const config = new Config([['ovant.exit.app.guard.active', true]]);
  Injector.rootProviders.set(Config, config).set(Device, { closeScreen });
  const ref = createRef<Navigator>();
  mount(<Navigator ref={ref} initial="" routeFor={() => new Route(() => <ExitAppWidget />)} />);
  await settled();
  const navigator = ref.current as Navigator;
  navigator.push(new Route(() => <ExitAppWidget />));
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const pressAt = async (time: number) => {
    now = time;
    return [await navigator.maybePop(), navigator.routes.length, closeScreen.mock.calls.length];
  };
  expect(await pressAt(0)).toEqual([true, 1, 0]);
  expect(await pressAt(10_000)).toEqual([true, 1, 0]);
  await expect.element(page.getByRole('status')).toHaveTextContent('exitAppLabel');
  expect(await pressAt(11_500)).toEqual([true, 1, 0]);
  expect(await pressAt(12_000)).toEqual([true, 1, 1]);
  config.set('ovant.exit.app.guard.active', false);
  expect(await pressAt(20_000)).toEqual([false, 1, 1]);
});
