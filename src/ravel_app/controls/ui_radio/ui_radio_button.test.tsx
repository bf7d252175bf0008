import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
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

test('one option of a page is chosen at a time, by finger or arrow keys; the same field elsewhere keeps its own', async () => {
  const first = mount(<Page />);
  const second = mount(<Page />);
  const chosen = (root: HTMLElement) => [...root.querySelectorAll('input')].map((option) => option.checked);
  await userEvent.click(second.querySelectorAll('span')[1] as HTMLElement);
  second.style.display = 'none';
  await userEvent.click(first.querySelectorAll('span')[1] as HTMLElement);
  await userEvent.keyboard('{ArrowUp}');
  await settled();
  expect([chosen(first), chosen(second)]).toEqual([
    [true, false],
    [false, true],
  ]);
});
