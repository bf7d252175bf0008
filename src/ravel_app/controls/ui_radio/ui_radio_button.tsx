// One of several options. A page builds one for each, all with the same `name`.
import type { ComponentChildren } from 'preact';
import { automationHook } from '~/ravel_app/controls/element/automation_hook';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import choiceCss from '~/ravel_app/controls/ui_checkbox/choice.module.css';
import { fieldId } from '~/ravel_app/controls/ui_label/field_attributes';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { nearest, State } from '~/toolkit/state';
import css from './ui_radio_button.module.css';
import { UiRadioButtonTheme } from './ui_radio_button_theme';

type Props<T> = ThemeKey & {
  name: string;
  value: T;
  /** The value chosen now. The page keeps it, and draws the options again when it changes. */
  groupValue: T | undefined;
  onChanged(value: T): void;
  /** The label: a tap on it chooses the option. A `UiLabel` elsewhere calls the option "name_value". */
  children?: ComponentChildren;
};

export class UiRadioButton<T = string> extends FormElement(State<ThemeKey>) {
  declare readonly props: Props<T>;

  build(): ComponentChildren {
    const { name, value, groupValue, children } = this.props;
    return (
      <label
        ref={this.nodeRef}
        class={css.option}
        style={UiRadioButtonTheme.style(CascadeTheme.of(this, UiRadioButtonTheme))}
      >
        <span class={choiceCss.line}>
          <input
            {...automationHook('ui_radio_button', String(value))}
            aria-invalid={this.hasError}
            class={css.radio}
            type="radio"
            id={fieldId(this, `${name}_${value}`)}
            name={fieldId(this, name)}
            checked={value === groupValue}
            onChange={this.change}
          />
        </span>
        {children && <span>{children}</span>}
      </label>
    );
  }

  private readonly change = (): void => {
    this.props.onChanged(this.props.value);
    // The browser has moved the mark already; it goes back where the page keeps the value.
    const options = nearest(this, ElementsRef)?.findElementsRef(UiRadioButton) ?? [this];
    for (const option of options) option.redraw();
  };
}
