// What ties a form field together for the browser and screen readers: its label, control, hint and error texts.
import { automationHook } from '~/ravel_app/controls/element/automation_hook';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import type { FormElement } from '~/ravel_app/controls/element/form_element';
import type { Mixed } from '~/toolkit/mixin';
import { type Context, nearest } from '~/toolkit/state';

const numbers = new WeakMap<object, number>();
let last = 0;

/** The `id` of what takes the field's input. Covered pages stay in the document, so the name alone would not do. */
export function fieldId(context: Context, name: string): string {
  const page = nearest(context, ElementsRef);
  if (!page) return name;
  if (!numbers.has(page)) numbers.set(page, ++last);
  return `${name}-${numbers.get(page)}`;
}

/** The `id` of the field's block of error texts. */
export const errorsId = (context: Context, name: string): string => `${fieldId(context, name)}-errors`;

/** The `id` of the text that explains the field. */
export const hintId = (context: Context, name: string): string => `${fieldId(context, name)}-hint`;

/** For the node of a control that takes the input: the `input`, `textarea` or `button` that its label names. */
export function fieldAttributes(control: Mixed<typeof FormElement>, kind: string) {
  const { name } = control.props;
  return {
    ...automationHook(kind, name),
    id: name && fieldId(control, name),
    'aria-invalid': control.hasError,
    'aria-describedby': name && `${errorsId(control, name)} ${hintId(control, name)}`,
  };
}
