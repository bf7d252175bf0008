// A button at the end of a text input that switches something on and off, and shows which.
import type { ComponentChildren } from 'preact';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import { InputIcon } from '~/ravel_app/controls/ui_input/input_icon';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { SwitchIconStreamTheme } from './switch_icon_stream_theme';

type Props = ThemeKey & {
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
    const { color, focusColor: focusedColor } = CascadeTheme.of(this, SwitchIconStreamTheme);
    return (
      <InputIcon
        icon={on ? iconOn : iconOff}
        label={label}
        pressed={on}
        theme={{ color, focusedColor }}
        onPressed={() => this.controller.setValue(!on)}
      />
    );
  }
}
