import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { FormControl } from '~/ravel_app/forms/form_control';
import { mount, settled } from '~standin/driver/mount';
import { UiTabs } from './ui_tabs';

const tabs = ['Действия', 'История', 'Автопереводы', 'Заказ справок', 'Управление'].map((text, value) => ({
  text,
  value,
}));

test('a tap selects a tab, and a tab that the page selects is scrolled into view', async () => {
  const control = new FormControl<number>();
  const changes: unknown[] = [];
  control.addChangeHandler((value) => changes.push(value));
  const root = mount(<UiTabs control={control} tabs={tabs} />);
  const buttons = [...root.querySelectorAll('button')];
  const selected = () => buttons.findIndex((tab) => tab.ariaSelected === 'true');
  expect(selected()).toBe(0);
  await userEvent.click(buttons[1] as HTMLElement);
  expect([control.value, selected(), changes]).toEqual([1, 1, []]);
  control.setValue(4);
  await settled();
  expect(selected()).toBe(4);
  const right = () => buttons[4]?.getBoundingClientRect().right;
  await expect.poll(right).toBeLessThan(391);
  // Rotate the phone and back. The browser reports a new size only after drawing a frame, so wait for two frames.
  root.style.width = '740px';
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  root.style.width = '390px';
  await expect.poll(right).toBeLessThan(391);
  control.setValue(7);
  await settled();
  expect(selected()).toBe(0);
});
