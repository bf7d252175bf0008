import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FormControl } from '~/ravel_app/forms/form_control';
import { mount } from '~standin/driver/mount';
import { TabPageFrame } from './tab_page_frame';

test('selecting a tab scrolls to its page, and scrolling to a page selects its tab', async () => {
  const control = new FormControl<unknown>('action');
  const tabs = [
    { text: 'О платеже', value: 'details' },
    { text: 'Действия', value: 'action' },
  ];
  const root = mount(
    <TabPageFrame control={control} tabs={tabs} pages={[<p key="0">Сумма</p>, <p key="1">Возврат</p>]} />,
  );
  const left = (text: string) => Math.round(page.getByText(text).element().getBoundingClientRect().left);
  expect([control.value, left('Сумма')]).toEqual(['details', 0]);
  await userEvent.click(page.getByText('Действия'));
  await expect.poll(() => left('Возврат')).toBe(0);
  // Scrolls back to the first page, as a swipe does.
  root.querySelector('p')?.parentElement?.parentElement?.scrollTo({ left: 0, behavior: 'smooth' });
  await expect.poll(() => control.value).toBe('details');
  await expect.poll(() => page.getByRole('tab', { selected: true }).element().textContent).toBe('О платеже');
});
