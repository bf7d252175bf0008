import { createRef } from 'preact';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import { FormError } from '~/ravel_app/forms/form_error';
import { FormErrors } from '~/ravel_app/forms/form_errors';
import { State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
import { UiRadioButton } from './ui_radio_button';

class Page extends ElementsRef(State) {
  chosen: string | undefined;

  build() {
    return ['active', 'all'].map((value) => (
      <UiRadioButton key={value} name="accountType" value={value} groupValue={this.chosen} onChanged={this.choose}>
        {value}
      </UiRadioButton>
    ));
  }

  private readonly choose = (value: string) => {
    this.chosen = value;
    this.redraw();
  };
}

test('selecting an option by tap or arrow key deselects the other options on the same page, but none on another page', async () => {
  const first = mount(<Page />);
  const second = mount(<Page />);
  const chosen = (root: HTMLElement) => [...root.querySelectorAll('input')].map((option) => option.checked);
  await userEvent.click(second.querySelectorAll('label')[1] as HTMLElement);
  second.style.display = 'none';
  await userEvent.click(first.querySelectorAll('label')[1] as HTMLElement);
  await userEvent.keyboard('{ArrowUp}');
  await settled();
  expect([chosen(first), chosen(second)]).toEqual([
    [true, false],
    [false, true],
  ]);
});

class Counts extends FormErrors(ElementsRef(State)) {
  readonly requested: number[] = [];

  build() {
    return (
      <>
        {[1, 2].map((count) => (
          <UiRadioButton
            key={count}
            name="count"
            value={count}
            groupValue={2}
            onChanged={(one) => this.requested.push(one)}
          />
        ))}
        <UiLabel text="Один" forKey="count_1" />
      </>
    );
  }
}

test('the page decides whether the selection changes, and can mark all options as invalid', async () => {
  const ref = createRef<Counts>();
  const root = mount(<Counts ref={ref} />);
  const options = [...root.querySelectorAll('input')];
  await userEvent.click(root.querySelector('[for]') as Element);
  await settled();
  expect([ref.current?.requested, options.map(({ checked }) => checked)]).toEqual([[1], [false, true]]);
  root.style.setProperty('--app-error-color', 'rgb(255, 0, 0)');
  ref.current?.rejectArr([new FormError({ code: 'nullable', field: 'count' })]);
  await settled();
  expect(options.map((option) => getComputedStyle(option).borderColor)).toEqual(Array(2).fill('rgb(255, 0, 0)'));
});
