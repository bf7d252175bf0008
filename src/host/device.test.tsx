// Tests the channel "system" with the stand-in host, which is connected through a real port.
import { expect, test, vi } from 'vitest';
import { memoryHost } from '~standin/host/memory_host';
import { Device } from './device';
import { HostPort } from './host_port';

function start() {
  const { host, tolmoHost } = memoryHost({
    preferences: [['currentTheme', 'dark']],
    insets: { top: 24, bottom: 16, keyboard: 0 },
  });
  const device = new Device(new HostPort(tolmoHost));
  return { host, device };
}

const rootLength = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name);

test('applies the insets from the reply to "hello" first, and then those that the host reports', async () => {
  const { host, device } = start();
  const insets = vi.fn();
  device.onInsets(insets);
  const report = host.call('system', 'insets', { top: 24, right: 48, bottom: 0, left: 30, keyboard: 300.5 });
  await device.open();
  expect(device.preferences.get('currentTheme')).toBe('dark');
  expect(device.locale).toBe('ru_RU');
  await report;
  expect(insets.mock.calls).toEqual([
    [{ top: 24, right: 0, bottom: 16, left: 0, keyboard: 0 }],
    [{ top: 24, right: 48, bottom: 0, left: 30, keyboard: 300.5 }],
  ]);
  const lengths = ['--safe-top', '--safe-right', '--safe-bottom', '--safe-left', '--keyboard'].map(rootLength);
  expect(lengths).toEqual(['24px', '48px', '0px', '30px', '300.5px']);

  await host.call('system', 'insets', { top: 'red', bottom: -1 });
  expect(device.insets).toEqual({ top: 0, right: 0, bottom: 0, left: 0, keyboard: 0 });
});

test('changes preferences immediately, and returns whether the host has stored them', async () => {
  const { host, device } = start();
  await device.open();
  const writes = [device.setPreference('themes', ['light', 'dark']), device.setPreference('currentTheme', null)];
  expect([...device.preferences]).toEqual([['themes', ['light', 'dark']]]);
  expect(await Promise.all(writes)).toEqual([true, true]);
  expect([...host.preferences]).toEqual([['themes', ['light', 'dark']]]);

  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  host.on('system', () => Promise.reject(new Error('disk full')));
  expect(await device.setPreference('currentTheme', 'light')).toBe(false);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

test("tells the host whether the module has handled a back request, even after the module's screen was closed", async () => {
  const { host, device } = start();
  await device.open();
  expect(await host.call('system', 'back')).toEqual({ handled: false });
  await device.closeScreen();
  device.onBack = async () => true;
  expect(await host.call('system', 'back')).toEqual({ handled: true });
  await expect(host.call('system', 'explode')).rejects.toHaveProperty('code', 'unknown_method');
  expect(host.sent.map(({ method }) => method)).toEqual(['hello', 'closeScreen']);
});
