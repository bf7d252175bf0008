// A page shows the errors of its form and clears them again.
import { type ComponentChildren, createRef } from 'preact';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { automationAttributes } from '~/ravel_app/controls/element/automation_attributes';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { ViewError } from '~/ravel_app/controls/element/view_error';
import type { ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
import { FormControl } from './form_control';
import { FormError, ServerErrorList } from './form_error';
import { FormErrors } from './form_errors';

class Field extends FormController(FormElement(State<ThemeKey & { control: FormControl<string> }>)) {
  readonly controller = this.props.control;
  build() {
    return (
      <div ref={this.nodeRef} style={{ height: '400px' }}>
        <input
          {...automationAttributes('field', this.props.name)}
          value={this.controller.value}
          aria-invalid={this.hasError}
          onInput={({ currentTarget }) => this.controller.setValue(currentTarget.value, { onlyOwner: true })}
        />
      </div>
    );
  }
}

class Errors extends ViewError(State<{ forKey?: string }>) {
  readonly forKey = this.props.forKey;
  build() {
    return <p>{`${this.forKey}: ${this.errors.join(', ')}`}</p>;
  }
}

class Page extends FormErrors(ElementsRef(State<{ children?: ComponentChildren }>)) {
  readonly amount = new FormControl('');
  readonly other = new FormControl('');

  override validateForm() {
    if (!this.amount.value) this.reject({ code: 'nullable', field: 'amount', message: 'Введите сумму' });
  }

  build() {
    return (
      <div style={{ height: '100%', display: 'flex', flexDirection: 'column' }}>
        <header style={{ flex: '0 0 56px' }}>Перевод</header>
        <ScrollArea>
          <Errors />
          <Field control={this.other} />
          <Field name="payee" control={this.other} />
          <Errors forKey="payee" />
          <Field name="amount" control={this.amount} />
          <Errors forKey="amount" />
          <Field name="purpose" control={this.other} />
          <div style={{ height: '900px' }} />
        </ScrollArea>
      </div>
    );
  }
}

async function start() {
  const ref = createRef<Page>();
  const root = mount(<Page ref={ref} />);
  await settled();
  const input = (name: string) => root.querySelector(`[data-element=field_${name}]`) as HTMLInputElement;
  const marked = () =>
    [...root.querySelectorAll('[aria-invalid=true]')].map((element) => element.getAttribute('data-element'));
  const texts = () => [...root.querySelectorAll('p')].map((element) => element.textContent);
  /** Distance from the title bar to the field's top edge, in pixels. */
  const top = (name: string) => Math.round(input(name).parentElement?.getBoundingClientRect().top ?? 0) - 56;
  return { page: ref.current as Page, input, marked, texts, top };
}

test('scrolls to an invalid field and shows its error until the next successful check', async () => {
  const { page, input, marked, texts, top } = await start();
  expect(page.validate()).toBe(false);
  await expect.poll(() => top('amount')).toBe(0);
  expect([marked(), texts()]).toEqual([['field_amount'], ['undefined: ', 'payee: ', 'amount: Введите сумму']]);
  input('amount').value = '5';
  input('amount').dispatchEvent(new InputEvent('input', { bubbles: true }));
  expect(page.validate()).toBe(true);
  await settled();
  expect([marked(), texts()]).toEqual([[], ['undefined: ', 'payee: ', 'amount: ']]);
  page.amount.setValue('7');
  await settled();
  expect(input('amount').value).toBe('7');
});

test('shows server errors at their fields, or in the general block if a field has no error block', async () => {
  const { page, marked, texts, top } = await start();
  const errors: [string, string?][] = [
    ['first'],
    ['no block', 'purpose'],
    ['low', 'amount'],
    ['overwritten', 'payee'],
    ['high', 'payee'],
    ['no such field', 'constructor'],
    ['last', 'common'],
  ];
  page.rejectArr(
    new ServerErrorList(...errors.map(([message, field]) => new FormError({ code: 'x', field, message }))),
  );
  await expect.poll(() => top('payee')).toBe(0);
  expect(marked()).toEqual(['field_payee', 'field_amount', 'field_purpose']);
  const general = 'undefined: first, no block, no such field, last';
  expect(texts()).toEqual([general, 'payee: high', 'amount: low']);
  page.clearErrors('payee');
  await settled();
  expect([marked(), texts()]).toEqual([
    ['field_amount', 'field_purpose'],
    [general, 'payee: ', 'amount: low'],
  ]);
  expect(page.errors).toHaveLength(5);
  page.clearErrors();
  await settled();
  expect([marked(), texts(), page.errors]).toEqual([[], ['undefined: ', 'payee: ', 'amount: '], []]);
});

test('on a small screen, scrolls both the form and the page around it to the field with the error', async () => {
  await page.viewport(740, 200);
  onTestFinished(() => page.viewport(390, 844));
  const ref = createRef<Page>();
  const root = mount(
    <ScrollArea>
      <div style={{ height: '300px' }}>
        <Page ref={ref} />
      </div>
      <div style={{ height: '200px' }} />
    </ScrollArea>,
  );
  const outer = root.firstElementChild as HTMLElement;
  outer.style.height = '100%';
  outer.scrollTop = 300;
  ref.current?.validate();
  const top = () => root.querySelector('[data-element=field_amount]')?.parentElement?.getBoundingClientRect().top;
  await expect.poll(top).toBe(0);
});
