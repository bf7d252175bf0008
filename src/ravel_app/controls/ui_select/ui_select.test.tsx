// Selects as a customer uses them, and with them the popup list.
import { createRef } from 'preact';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { ScrollArea } from '~/toolkit/scroll_area';
import { mount, settled } from '~standin/driver/mount';
import { UiSelect } from './ui_select';

type Day = { value: string; title: string };
const days: readonly Day[] = [...Array(31).keys()].map((day) => ({ value: `${day + 1}`, title: `${day + 1} число` }));

const select = page.getByRole('combobox');
const list = page.getByRole('listbox');
const day = (title: string) => page.getByRole('option', { name: title, exact: true });

/** A page with the select at this height, and with room below it. */
async function start({ top = 100, below = 0, value = undefined as string | undefined } = {}) {
  const control = new FormControl(value);
  const items = new FormControl<readonly Day[]>();
  const textOf = (item?: Day | string) =>
    (typeof item === 'object' ? item : items.value?.find((one) => one.value === item))?.title ?? 'Выберите день';
  const navigator = createRef<Navigator>();
  const show = () => (
    <ScrollArea>
      <div style={{ height: `${top}px` }} />
      <UiSelect control={control} items={items} mapper={(item: Day) => item.value} textResolver={textOf} />
      <input style={{ display: 'block' }} />
      <div style={{ height: `${below}px` }} />
    </ScrollArea>
  );
  mount(<Navigator ref={navigator} initial="/" routeFor={() => new Route(show)} />);
  await settled();
  await userEvent.click(select);
  await expect.element(list).not.toBeInTheDocument();
  items.setValue(days);
  return { control, navigator: navigator.current as Navigator };
}

test('shows a value that was there before the items, and stores what is chosen', async () => {
  const { control } = await start({ value: '5' });
  await expect.element(select).toHaveTextContent('5 число');
  await userEvent.click(select);
  await expect.element(day('5 число')).toHaveAttribute('aria-selected', 'true');
  await userEvent.click(day('7 число'));
  expect(control.value).toBe('7');
  await expect.element(select).toHaveTextContent('7 число');
  await expect.element(list).not.toBeInTheDocument();
});

test('the list closes on a second tap, a tap elsewhere, the way back, Escape and a move of the focus', async () => {
  const { control, navigator } = await start();
  const backGuard = vi.fn(async () => false);
  Object.assign(navigator.current ?? {}, { backGuard });
  const leave = {
    secondTap: () => userEvent.click(select),
    elsewhere: () => userEvent.click(document.body, { position: { x: 200, y: 700 } }),
    back: async () => expect(await navigator.maybePop()).toBe(true),
    escape: () => userEvent.keyboard('{ArrowDown}{ArrowDown}{Escape}'),
    focus: () => userEvent.tab(),
  };
  for (const [name, close] of Object.entries(leave)) {
    await userEvent.click(select);
    await expect.element(select, { message: name }).toHaveAttribute('aria-expanded', 'true');
    await close();
    await expect.element(list, { message: name }).not.toBeInTheDocument();
    if (name === 'escape') expect(select.element()).toBe(document.activeElement);
  }
  expect(control.value).toBeUndefined();
  // Without a list the page itself is asked.
  await navigator.maybePop();
  expect(backGuard).toHaveBeenCalledTimes(1);

  await userEvent.click(select);
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(control.value).toBe('2');
});

test.for([
  { name: 'below', top: 100, below: 0, above: false },
  { name: 'above where the page has no room', top: 700, below: 0, above: true },
  { name: 'below where the page can scroll to it', top: 700, below: 400, above: false },
])('the list stands $name, its first row at the select', async ({ above, ...place }) => {
  await start(place);
  await userEvent.click(select);
  await expect.element(list).toBeInTheDocument();
  const measure = () => {
    const [control, all, first] = [select, list, day('1 число')].map((one) => one.element().getBoundingClientRect());
    if (!control || !all || !first) return {};
    const gap = above ? control.top - first.bottom : first.top - control.bottom;
    return { near: gap >= 0 && gap < 16, seen: all.bottom <= innerHeight, asWide: all.width === control.width };
  };
  // The page may have to scroll.
  await expect.poll(measure).toEqual({ near: true, seen: true, asWide: true });
});
