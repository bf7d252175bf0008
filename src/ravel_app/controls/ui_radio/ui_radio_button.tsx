// One of several options. A page builds one for each, all with the same `name`.
import type { ComponentChildren } from 'preact';
import { automationHook } from '~/ravel_app/controls/element/automation_hook';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { fieldId } from '~/ravel_app/controls/ui_label/field_attributes';
import type { ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_radio_button.module.css';

type Props = ThemeKey & {
  name: string;
  value: string;
  /** The value chosen now. The page keeps it, and draws the options again when it changes. */
  groupValue: string | undefined;
  onChanged(value: string): void;
  /** The label: a tap on it counts as one on the circle. */
  children?: ComponentChildren;
};

export class UiRadioButton extends FormElement(State<Props>) {
  build(): ComponentChildren {
    const { name, value, groupValue, onChanged, children } = this.props;
    return (
      <label ref={this.nodeRef} class={css.option}>
        <input
          {...automationHook('ui_radio_button', value)}
          aria-invalid={this.hasError}
          class={css.radio}
          type="radio"
          name={fieldId(this, name)}
          value={value}
          checked={value === groupValue}
          onChange={() => onChanged(value)}
        />
        {children && <span>{children}</span>}
      </label>
    );
  }
}
