// A button at the end of a text input, in one colour while the input has the focus and in another while it has not.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { InputSuffixIconTheme } from './input_suffix_icon_theme';
import css from './ui_input.module.css';

type Props = ThemeKey & {
  icon: string;
  /** What a screen reader says. */
  label: string;
  onPressed(): void;
  theme?: InputSuffixIconTheme;
};

export class InputIcon extends State<Props> {
  build(): ComponentChildren {
    const { icon, label, onPressed } = this.props;
    const theme = CascadeTheme.of(this, InputSuffixIconTheme, this.props.theme);
    return (
      <button
        type="button"
        class={css.icon}
        style={InputSuffixIconTheme.style(theme)}
        aria-label={label}
        // The input keeps the focus, and with it the keyboard.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onPressed}
      >
        <Icon name={icon} size={theme.size} />
      </button>
    );
  }
}
