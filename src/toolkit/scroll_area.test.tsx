import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mount } from '~standin/driver/mount';
import { ScrollArea } from './scroll_area';

test('the Tab key stops at an area only while nothing in it takes the focus', async () => {
  const root = mount(
    <ScrollArea class="texts">
      <p>A certificate</p>
    </ScrollArea>,
  );
  await userEvent.tab();
  expect(document.activeElement?.className).toContain('texts');

  const button = document.createElement('button');
  root.querySelector('p')?.append(button);
  (document.activeElement as HTMLElement).blur();
  await userEvent.tab();
  expect(document.activeElement).toBe(button);
});
