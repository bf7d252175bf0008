import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { mount, settled } from '~standin/driver/mount';
import { UiButton } from './ui_button';
import { UiButtonTheme } from './ui_button_theme';
import { UiButtons } from './ui_buttons';
import { UiButtonsTheme } from './ui_buttons_theme';

const buttonsIn = (root: HTMLElement) => [...root.querySelectorAll('button')];

test('a button ignores further presses while it is loading, and keeps its width and the focus', async () => {
  const loading = new FormControl(false);
  const send = vi.fn(() => loading.setValue(true));
  const root = mount(
    <UiButton name="send" loading={loading} onPressed={send}>
      Отправить
    </UiButton>,
  );
  const [button] = buttonsIn(root) as [HTMLButtonElement];
  const { width } = button.getBoundingClientRect();
  // Both presses come before the button is redrawn as busy.
  button.click();
  button.click();
  await userEvent.click(button, { force: true });
  await userEvent.keyboard('{Enter}');
  expect(send).toHaveBeenCalledTimes(1);
  expect([button.ariaBusy, button.getBoundingClientRect().width]).toEqual(['true', width]);
  expect(document.activeElement).toBe(button);
  loading.setValue(false);
  await settled();
  expect(button.ariaBusy).toBe('false');
  await userEvent.keyboard('{Enter}');
  expect(send).toHaveBeenCalledTimes(2);
});

test('a button without `onPressed` uses the read-only theme, except for settings in its `theme` prop', () => {
  const themes = [
    UiButtonTheme.with({ backgroundColor: 'red' }),
    UiButtonTheme.with({ key: 'light', backgroundColor: 'white' }),
    UiButtonTheme.with({ key: 'readOnly', backgroundColor: 'gray' }),
    UiButtonTheme.with({ key: 'light_readOnly', backgroundColor: 'silver' }),
  ];
  const press = () => {};
  const root = mount(
    <CascadeTheme themes={themes}>
      <UiButton onPressed={press}>1</UiButton>
      <UiButton>2</UiButton>
      <UiButton variant="light" onPressed={press}>
        3
      </UiButton>
      <UiButton variant="light">4</UiButton>
      <UiButton theme={{ backgroundColor: 'blue' }}>5</UiButton>
    </CascadeTheme>,
  );
  const looks = buttonsIn(root).map((button) => [button.style.getPropertyValue('--background-color'), button.disabled]);
  expect(looks).toEqual([
    ['red', false],
    ['gray', true],
    ['white', false],
    ['silver', true],
    ['blue', true],
  ]);
});

test.each([
  ['horizontal', 3, [95, 95, 95], 1],
  ['horizontal', 7, Array(7).fill(43), 2],
  ['horizontal', 2, [200, 92], 1, [200]],
  ['horizontal', 2, [146, 146], 1, [100]],
  ['vertical', 2, [300, 300], 2],
] as const)(
  'a %s group of %i buttons fills its width',
  (direction, count, widths, rows, minWidths?: readonly number[]) => {
    const root = mount(
      <CascadeTheme themes={[UiButtonsTheme.with({ direction }), UiButtonTheme.with({ width: '100%' })]}>
        <div style={{ width: '300px' }}>
          <UiButtons widths={minWidths}>
            {Array.from({ length: count }, () => (
              <UiButton>A</UiButton>
            ))}
          </UiButtons>
        </div>
      </CascadeTheme>,
    );
    const boxes = buttonsIn(root).map((button) => button.getBoundingClientRect());
    expect(boxes.map(({ width }) => Math.round(width))).toEqual(widths);
    expect(new Set(boxes.map(({ top }) => top)).size).toBe(rows);
  },
);
