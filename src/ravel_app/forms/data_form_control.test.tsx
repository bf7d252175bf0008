// A page's list of document fields contains only those that the page itself creates.
import type { ComponentChildren } from 'preact';
import { expect, test } from 'vitest';
import { State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
import { ControlCollect, DataFormControl } from './data_form_control';

abstract class Form extends ControlCollect(State<{ children?: ComponentChildren }>) {
  readonly id = new DataFormControl('id');
  build(): ComponentChildren {
    return this.props.children;
  }
}

test('a form collects only its own controls, and not those of forms and elements inside it', async () => {
  const forms: Form[] = [];
  class Outer extends Form {
    readonly amount = new DataFormControl('amount', 5);
    constructor(props: object, context: object) {
      super(props, context);
      new DataFormControl('kept in no field');
    }
    override initState() {
      super.initState();
      forms.push(this);
      new DataFormControl('made at the start');
    }
  }
  class Inner extends Form {
    readonly name = new DataFormControl('name');
    override initState() {
      super.initState();
      forms.push(this);
    }
  }
  class Block extends State {
    readonly own = new DataFormControl('of a block');
    build() {
      return null;
    }
  }
  mount(
    <Outer>
      <Block />
      <Inner />
      <Block />
    </Outer>,
  );
  new DataFormControl('later');
  forms[0]?.redraw();
  await settled();
  expect(forms.map(({ formControls }) => formControls.map(({ key }) => key))).toEqual([
    ['id', 'amount', 'kept in no field', 'made at the start'],
    ['id', 'name'],
  ]);
  expect(forms[0]?.formControls[1]?.value).toBe(5);
});
