// A toggle button at the end of a text input, such as the one that shows a password.
import type { ComponentChildren } from 'preact';
import { InputIcon } from '~/ravel_app/controls/ui_input/input_icon';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { SwitchIconStreamTheme } from './switch_icon_stream_theme';

type Props = ThemeKey & {
  control: FormControl<boolean>;
  iconOn: string;
  iconOff: string;
  /** Label for screen readers. */
  label: string;
};

export class SwitchIconStream extends State<Props> {
  build(): ComponentChildren {
    const { control, iconOn, iconOff, label } = this.props;
    const on = control.value === true;
    const { color, focusColor: focusedColor } = CascadeTheme.of(this, SwitchIconStreamTheme);
    return (
      <InputIcon
        icon={on ? iconOn : iconOff}
        label={label}
        pressed={on}
        theme={{ color, focusedColor }}
        onPressed={() => control.setValue(!on)}
      />
    );
  }
}
