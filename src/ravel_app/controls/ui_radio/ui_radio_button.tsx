// Radio button. A page creates one for each option, all with the same `name`.
import type { ComponentChildren } from 'preact';
import { automationAttributes } from '~/ravel_app/controls/element/automation_attributes';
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
  /**
   * Value of the selected option. The page stores this value, and has to redraw the radio buttons when the value
   * changes.
   */
  groupValue: T | undefined;
  onChanged(value: T): void;
  /**
   * The label. A tap on the label selects the option. A separate `UiLabel` needs a `forKey` such as "count_1", for the
   * name "count" and the value 1.
   */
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
            {...automationAttributes('ui_radio_button', String(value))}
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
    // The browser has already selected this option. Redrawing all options restores the old selection if the page hasn't
    // changed `groupValue`.
    const options = nearest(this, ElementsRef)?.findElementsRef(UiRadioButton) ?? [this];
    for (const option of options) option.redraw();
  };
}
