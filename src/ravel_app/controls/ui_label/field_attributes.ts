// Attributes that connect a form field's label, control, hint and error texts for browsers and screen readers.
import { automationAttributes } from '~/ravel_app/controls/element/automation_attributes';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import type { FormElement } from '~/ravel_app/controls/element/form_element';
import type { Mixed } from '~/toolkit/mixin';
import { type Context, nearest } from '~/toolkit/state';

const pageNumbers = new WeakMap<object, number>();
let lastNumber = 0;

/**
 * Returns the `id` of the node that takes the field's input. The id contains a number for the page, because covered
 * pages stay in the document and can have a field with the same name.
 */
export function fieldId(context: Context, name: string): string {
  const page = nearest(context, ElementsRef);
  if (!page) return name;
  if (!pageNumbers.has(page)) pageNumbers.set(page, ++lastNumber);
  return `${name}-${pageNumbers.get(page)}`;
}

/** Returns the `id` of the block with the field's error texts. */
export const errorsId = (context: Context, name: string): string => `${fieldId(context, name)}-errors`;

/** Returns the `id` of the hint that explains the field. */
export const hintId = (context: Context, name: string): string => `${fieldId(context, name)}-hint`;

/** Attributes for the node that takes the input: the `input`, `textarea` or `button` of a control. */
export function fieldAttributes(control: Mixed<typeof FormElement>, kind: string) {
  const { name } = control.props;
  return {
    ...automationAttributes(kind, name),
    id: name && fieldId(control, name),
    'aria-invalid': control.hasError,
    'aria-describedby': name && `${errorsId(control, name)} ${hintId(control, name)}`,
  };
}
