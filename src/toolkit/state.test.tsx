import { type ComponentChildren, render } from 'preact';
import { expect, test } from 'vitest';
import { mount, settled } from '~standin/driver/mount';
import { ChangeSignal } from './change_signal';
import { type AbstractClass, mixin } from './mixin';
import { nearest, outermost, State } from './state';

const Named = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class Named extends Base {
    abstract readonly label: string;
  }
  return Named;
});

test('life cycle methods run in the parent before its children, and a state finds the states above it', async () => {
  const steps: string[] = [];
  abstract class Recorded extends State<{ children?: ComponentChildren }> {
    abstract readonly label: string;
    override initState() {
      steps.push(`${this.label} init`);
      this.redraw();
    }
    override didChangeDependencies() {
      steps.push(`${this.label} dependencies`);
    }
    override dispose() {
      steps.push(`${this.label} dispose`);
    }
    build() {
      steps.push(`${this.label} build`);
      return <div>{this.props.children}</div>;
    }
  }
  class Outer extends Named(Recorded) {
    label = 'outer';
  }
  class Inner extends Recorded {
    label = 'inner';
    override initState() {
      super.initState();
      nearest(this, Outer)?.redraw();
    }
  }
  let found: unknown[] = [];
  class Leaf extends State {
    build() {
      found = [
        nearest(this, Named)?.label,
        outermost(this, Recorded)?.label,
        nearest(this, Leaf),
        this instanceof Named,
      ];
      return null;
    }
  }

  const root = mount(
    <Outer>
      <Inner>
        <Leaf />
      </Inner>
    </Outer>,
  );
  await settled();
  expect(found).toEqual(['outer', 'outer', undefined, false]);
  render(null, root);
  expect(steps).toEqual([
    ...['outer init', 'outer dependencies', 'outer build', 'inner init', 'inner dependencies', 'inner build'],
    ...['outer build', 'outer dispose', 'inner dispose'],
  ]);
});

test('a mounted element is rendered again when data that it read in its last render changes', async () => {
  const money = new ChangeSignal();
  let balance = 10;
  const read = () => {
    money.track();
    return balance;
  };
  const change = async (now: number) => {
    balance = now;
    money.notify();
    await settled();
  };
  const draws: string[] = [];
  class Shows extends State<{ isClosed?: boolean }> {
    build() {
      const text = this.props.isClosed ? 'closed' : `${read()} ₽`;
      draws.push(text);
      return <b>{text}</b>;
    }
  }
  class Page extends State<{ isClosed?: boolean }> {
    build() {
      return <Shows isClosed={this.props.isClosed} />;
    }
  }
  const root = mount(<Page />);
  await change(20);
  expect(root.textContent).toBe('20 ₽');
  render(<Page isClosed />, root);
  await change(30);
  render(<Page />, root);
  render(null, root);
  await change(40);
  expect(draws).toEqual(['10 ₽', '20 ₽', 'closed', '30 ₽']);
});
