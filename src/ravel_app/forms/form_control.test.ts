// Form values, and how a page and its controls are notified when they change. Also lists of errors.
import { expect, test } from 'vitest';
import { DataFormControl } from './data_form_control';
import { FormControl, type SetValueOptions } from './form_control';
import { FormError, ServerErrorList } from './form_error';

const soon = () => new Promise((resolve) => setTimeout(resolve));

const list = [1];
test.each<[string, unknown, unknown, SetValueOptions | undefined, string[]]>([
  ['a new value', 'a', 'b', undefined, ['control', 'page']],
  ['a value from the control itself', 'a', 'b', { onlyOwner: true }, ['page']],
  ['a value set with emitEvent: false', 'a', 'b', { emitEvent: false }, ['control']],
  ['a removed value', 'a', undefined, undefined, ['control', 'page']],
  ['the same value', 'a', 'a', undefined, []],
  ['still no value', undefined, undefined, undefined, []],
  ['the same date', new Date(2024, 1, 29), new Date(2024, 1, 29), undefined, []],
  ['another date', new Date(2024, 1, 29), new Date(2024, 2, 1), undefined, ['control', 'page']],
  ['the same array', list, list, undefined, []],
  ['another array with the same content', list, [...list], undefined, ['control', 'page']],
])('setValue notifies the page and its controls only if necessary: %s', async (_, before, after, options, expected) => {
  const control = new FormControl<unknown>(before);
  const received: string[] = [];
  control.addChangeHandler((value) => received.push(value === after ? 'control' : 'wrong'));
  control.valueChanges.subscribe((value) => received.push(value === after ? 'page' : 'wrong'));
  control.setValue(after, options);
  expect(received).not.toContain('page');
  await soon();
  expect([received, control.value]).toEqual([expected, after]);
});

test('a FormControl also sends earlier values to its first subscriber, but a DataFormControl does not', async () => {
  for (const [control, expected] of [
    [new FormControl<number>(0), [1, 2, 4]],
    [new DataFormControl('amount', 0), [4]],
  ] as const) {
    const received: (number | undefined)[][] = [[], []];
    control.setValue(1);
    control.setValue(2);
    control.setValue(3, { emitEvent: false });
    const first = control.valueChanges.subscribe((value) => received[0]?.push(value));
    control.setValue(4);
    await soon();
    first.unsubscribe();
    control.setValue(5);
    control.valueChanges.subscribe((value) => received[1]?.push(value));
    control.setValue(6);
    await soon();
    expect(received).toEqual([expected, [6]]);
  }
});

test('if a handler unsubscribes when it receives a value, the other handlers still receive the value', () => {
  const control = new FormControl('');
  const received: string[] = [];
  const first = control.addChangeHandler(() => {
    received.push('first');
    first.unsubscribe();
    control.addChangeHandler(() => received.push('new'));
  });
  control.addChangeHandler(() => received.push('second'));
  control.setValue('a');
  expect(received).toEqual(['first', 'second']);
  control.setValue('b');
  expect(received).toEqual(['first', 'second', 'second', 'new']);
});

test('an error list has the code, field and message of its first error', () => {
  const error = new FormError({ code: 'max', field: 'amount', message: 'Много', args: [5, 'руб'] });
  const errors = new ServerErrorList(error, new FormError({ code: 'x', message: '' }));
  expect([errors.code, errors.field, errors.message, errors.length]).toEqual(['max', 'amount', 'Много', 2]);
  expect(new ServerErrorList().code).toBe('');
  expect(errors.map(String)).toEqual([
    'FormError{code: max, field: amount, message: Много, args: [5, руб]}',
    'FormError{code: x, field: null, message: null, args: null}',
  ]);
});
