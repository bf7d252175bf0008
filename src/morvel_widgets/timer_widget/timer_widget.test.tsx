import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { mount, settled } from '~standin/driver/mount';
import { TimerWidget } from './timer_widget';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
});

const texts = { workingText: 'Время действия кода:', finishedText: 'Отправить повторно', lifeTime: 120 };

async function pass(seconds: number) {
  vi.advanceTimersByTime(seconds * 1000);
  await settled();
}

test('the countdown follows the clock, and starts again only if another code was sent', async () => {
  const answers = [Promise.resolve(false), Promise.resolve(true)];
  const onResend = vi.fn(() => answers.shift() ?? false);
  const root = mount(<TimerWidget {...texts} onResend={onResend} />);
  expect(root.textContent).toBe('Время действия кода: 2:00');
  await pass(55);
  expect(root.textContent).toBe('Время действия кода: 1:05');
  expect(root.querySelector('button')).toBeNull();
  // The time passes without timer ticks, as in the background.
  vi.setSystemTime(Date.now() + 30_000);
  await pass(1);
  expect(root.textContent).toBe('Время действия кода: 0:34');
  await pass(35);
  expect(root.textContent).toBe('Отправить повторно');

  const tap = () => root.querySelector('button')?.click();
  tap();
  tap();
  await settled();
  expect([onResend.mock.calls.length, root.textContent]).toEqual([1, 'Отправить повторно']);
  tap();
  await settled();
  expect([onResend.mock.calls.length, root.textContent]).toEqual([2, 'Время действия кода: 2:00']);
});

test('supports custom texts with the remaining time in any place, and with a link to send another code', async () => {
  const onResend = vi.fn(() => true);
  const customTexts = {
    workingText: 'Ещё {timer} из {timer}',
    finishedText: 'Нет кода? <a>Отправить</a>',
    lifeTime: 9,
  };
  const root = mount(<TimerWidget {...customTexts} onResend={onResend} />);
  expect(root.textContent).toBe('Ещё 0:09 из 0:09');
  await pass(10);
  expect(root.querySelector('button')).toBeNull();
  root.querySelector('a')?.click();
  await settled();
  expect([onResend.mock.calls.length, root.textContent]).toEqual([1, 'Ещё 0:09 из 0:09']);
});
