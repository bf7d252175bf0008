// Checkbox with a label.
import type { ComponentChildren } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { fieldAttributes } from '~/ravel_app/controls/ui_label/field_attributes';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { FormErrors } from '~/ravel_app/forms/form_errors';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { nearest, State } from '~/toolkit/state';
import choiceCss from './choice.module.css';
import css from './ui_checkbox.module.css';
import { UiCheckboxTheme } from './ui_checkbox_theme';

type Props = ThemeKey & {
  control: FormControl<boolean>;
  /** Called with the new value. If set, the checkbox doesn't change `control` itself. */
  onChanged?(value: boolean): void;
  theme?: UiCheckboxTheme;
  /** The label. A tap on it toggles the checkbox. */
  children?: ComponentChildren;
};

export class DefaultCheckbox extends FormElement(State<Props>) {
  build(): ComponentChildren {
    const { control, children } = this.props;
    return (
      <label ref={this.nodeRef} class={css.choice} style={this.bindTheme()}>
        <span class={choiceCss.line}>
          <input
            {...fieldAttributes(this, 'ui_checkbox')}
            {...this.inputAttributes()}
            type="checkbox"
            checked={control.value === true}
            onChange={this.change}
          />
        </span>
        {children && <span>{children}</span>}
      </label>
    );
  }

  protected bindTheme(): Record<string, string> {
    const theme = CascadeTheme.of(this, UiCheckboxTheme, this.props.theme, this.hasError && 'error');
    return UiCheckboxTheme.style(theme);
  }

  protected inputAttributes(): object {
    return { class: css.checkbox };
  }

  private readonly change = ({ currentTarget }: { currentTarget: HTMLInputElement }): void => {
    const { checked } = currentTarget;
    const { control, onChanged } = this.props;
    if (onChanged) onChanged(checked);
    else control.setValue(checked, { onlyOwner: true });
    // Remove this field's error, because the new value may have fixed it. Errors of other fields stay.
    if (this.hasError) nearest(this, FormErrors)?.clearErrors(this.props.name);
    // The browser has already toggled the box. Redrawing resets the box if the value hasn't changed.
    this.redraw();
  };
}

export const UiCheckbox = replaceable('UiCheckbox', DefaultCheckbox);
export type UiCheckbox = DefaultCheckbox;
