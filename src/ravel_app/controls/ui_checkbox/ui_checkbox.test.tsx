import { createRef } from 'preact';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { FormControl } from '~/ravel_app/forms/form_control';
import { mount, settled } from '~standin/driver/mount';
import { UiCheckbox } from './ui_checkbox';

const boxIn = (root: HTMLElement) => root.querySelector('input') as HTMLInputElement;

test('a tap on the checkbox or its label changes the value once, and the page can change it too', async () => {
  const control = new FormControl<boolean>();
  const changes: string[] = [];
  control.addChangeHandler((value) => changes.push(`control ${value}`));
  control.valueChanges.subscribe((value) => changes.push(`page ${value}`));
  const root = mount(
    <UiCheckbox name="agreement" control={control}>
      Подтверждаю
    </UiCheckbox>,
  );
  const box = boxIn(root);
  expect(box.checked).toBe(false);
  await userEvent.click(root.querySelector('label') as HTMLElement);
  expect([control.value, box.checked]).toEqual([true, true]);
  await userEvent.click(box);
  control.setValue(true);
  await settled();
  expect([box.checked, changes]).toEqual([true, ['page true', 'page false', 'control true', 'page true']]);
});

test("a checkbox with `onChanged` reports a tap, but doesn't change the value itself", async () => {
  const control = new FormControl(false);
  const requested: boolean[] = [];
  const box = boxIn(mount(<UiCheckbox control={control} onChanged={(value) => requested.push(value)} />));
  await userEvent.click(box);
  await settled();
  expect([requested, control.value, box.checked]).toEqual([[true], false, false]);
});

test('a checkbox with an error is marked as invalid until the error is cleared', async () => {
  const ref = createRef<UiCheckbox>();
  const root = mount(<UiCheckbox ref={ref} name="agreement" control={new FormControl(false)} />);
  const border = () => getComputedStyle(boxIn(root)).borderColor;
  root.style.setProperty('--app-error-color', 'rgb(255, 0, 0)');
  const usual = border();
  const set = async (failed: boolean) => {
    (ref.current as UiCheckbox).hasError = failed;
    await settled();
    return [boxIn(root).ariaInvalid, border()];
  };
  expect(await set(true)).toEqual(['true', 'rgb(255, 0, 0)']);
  expect(await set(false)).toEqual(['false', usual]);
});
