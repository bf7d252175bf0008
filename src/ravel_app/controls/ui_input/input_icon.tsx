// A button at the end of a text input, in one colour while the input has the focus and in another while it has not.
import type { ComponentChildren } from 'preact';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { nearest, State } from '~/toolkit/state';
import { InputSuffixIconTheme } from './input_suffix_icon_theme';
import css from './ui_input.module.css';

type Props = ThemeKey & {
  /** When unset, the icon that `theme` names, if any. */
  icon?: string;
  /** In pixels, in place of the theme's. */
  size?: number;
  /** What a screen reader says. */
  label: string;
  /** For a button that switches something: whether that is on. */
  pressed?: boolean;
  onPressed(): void;
  theme?: InputSuffixIconTheme;
};

export class InputIcon extends State<Props> {
  build(): ComponentChildren {
    const { name, variant, icon = this.props.theme?.icon, size, label, pressed, onPressed } = this.props;
    // Without a key of its own it takes the look that goes with its input.
    const keyed = name || variant ? this : (nearest(this, FormElement) ?? this);
    const theme = CascadeTheme.of(keyed, InputSuffixIconTheme, this.props.theme);
    return (
      <button
        type="button"
        class={css.icon}
        style={InputSuffixIconTheme.style(theme)}
        aria-label={label}
        aria-pressed={pressed}
        // The input keeps the focus, and with it the keyboard.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onPressed}
      >
        {icon && <Icon name={icon} size={size ?? theme.size} />}
      </button>
    );
  }
}
