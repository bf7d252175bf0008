import { createRef } from 'preact';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { type Context, State } from '~/toolkit/state';
import { mount } from '~standin/driver/mount';
import { Toast } from './toast';
import { ToastTheme } from './toast_theme';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
});

class Page extends State {
  build() {
    return 'the page';
  }
}

async function start() {
  const page = createRef<Page>();
  const themes = [ToastTheme.with({ gravity: 'bottom' }), ToastTheme.with({ key: 'exitApp', timeLive: 1 })];
  const root = mount(
    <CascadeTheme themes={themes}>
      <Navigator initial="home" routeFor={() => new Route(() => <Page ref={page} />)} />
    </CascadeTheme>,
  );
  await vi.advanceTimersByTimeAsync(0);
  const shown = () => [...root.querySelectorAll<HTMLElement>('[role=status]')];
  const texts = () => shown().map((toast) => toast.textContent);
  return { context: page.current as Context, shown, texts };
}

test('a toast is shown for its full time, even if it has replaced another toast', async () => {
  const { context, texts } = await start();
  const toast = Toast.of(context);
  toast.show('first');
  await vi.advanceTimersByTimeAsync(2400);
  toast.show(<b>second</b>);
  await vi.advanceTimersByTimeAsync(2499);
  expect(texts()).toEqual(['second']);
  await vi.advanceTimersByTimeAsync(1);
  expect(texts()).toEqual([]);
  toast.show('longer', { timeLive: 3 });
  await vi.advanceTimersByTimeAsync(3499);
  expect(texts()).toEqual(['longer']);
  Toast.of(context, 'exitApp').show('shorter');
  await vi.advanceTimersByTimeAsync(1500);
  expect(texts()).toEqual([]);
  const long = 'Не удалось загрузить файл. Попробуйте позже.';
  Toast.of(context).show(long);
  await vi.advanceTimersByTimeAsync(3300);
  expect(texts()).toEqual([long]);
  await vi.advanceTimersByTimeAsync(500);
  expect(texts()).toEqual([]);
  Toast.of(context).show(long, { timeLive: 1 });
  await vi.advanceTimersByTimeAsync(1500);
  expect(texts()).toEqual([]);
});

test('a toast wraps its text and stays clear of the system bars and the keyboard, wherever its theme places it', async () => {
  const { context, shown } = await start();
  const { style } = document.documentElement;
  style.cssText = '--safe-top: 24px; --safe-bottom: 48px; --keyboard: 300px';
  const box = () => {
    const [toast] = shown();
    const [fadeIn] = toast?.getAnimations() ?? [];
    // Set the time of the animation, so that the result doesn't depend on the machine's speed.
    if (fadeIn) fadeIn.currentTime = 0;
    expect(getComputedStyle(toast as HTMLElement).opacity).toBe('0');
    fadeIn?.finish();
    expect(getComputedStyle(toast as HTMLElement).opacity).toBe('1');
    return (toast as HTMLElement).getBoundingClientRect();
  };
  const toast = Toast.of(context);
  toast.show('Файл загружен');
  await vi.advanceTimersByTimeAsync(0);
  const { left, right, bottom, height } = box();
  expect([bottom, Math.round(left + right)]).toEqual([844 - 350, 390]);
  toast.show('Не удалось загрузить файл, попробуйте ещё раз', { gravity: 'top' });
  await vi.advanceTimersByTimeAsync(0);
  const long = box();
  expect([long.top, long.left, long.height > height]).toEqual([74, 20, true]);
  toast.show('Файл загружен', { gravity: 'center' });
  await vi.advanceTimersByTimeAsync(0);
  const centred = box();
  expect(Math.round(centred.top + centred.bottom)).toBe(844);
  style.cssText = '';
});
