// A button at the end of a text input that switches something on and off, and shows which.
import type { ComponentChildren } from 'preact';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import { InputIcon } from '~/ravel_app/controls/ui_input/input_icon';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { State } from '~/toolkit/state';

type Props = {
  control: FormControl<boolean>;
  iconOn: string;
  iconOff: string;
  /** What a screen reader says. */
  label: string;
};

export class SwitchIconStream extends FormController(State<Props>) {
  readonly controller = this.props.control;

  build(): ComponentChildren {
    const { iconOn, iconOff, label } = this.props;
    const on = this.controller.value === true;
    return <InputIcon icon={on ? iconOn : iconOff} label={label} onPressed={() => this.controller.setValue(!on)} />;
  }
}
