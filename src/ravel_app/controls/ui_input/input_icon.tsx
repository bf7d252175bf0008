// Icon button at the end of a text input. Its colour shows whether the input has the focus.
import type { ComponentChildren } from 'preact';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { nearest, State } from '~/toolkit/state';
import { InputSuffixIconTheme } from './input_suffix_icon_theme';
import css from './ui_input.module.css';

type Props = ThemeKey & {
  /** Name of the icon. Default: the `icon` in the prop `theme`. */
  icon?: string;
  /** In pixels. Default: the theme's size. */
  size?: number;
  /** Text for screen readers. */
  label: string;
  /** Whether a toggle button is switched on. Leave it unset for other buttons. */
  pressed?: boolean;
  onPressed(): void;
  theme?: InputSuffixIconTheme;
};

export class InputIcon extends State<Props> {
  build(): ComponentChildren {
    const { name, variant, icon = this.props.theme?.icon, size, label, pressed, onPressed } = this.props;
    // A button without a `name` or `variant` uses those of its input to find its theme.
    const keyed = name || variant ? this : (nearest(this, FormElement) ?? this);
    const theme = CascadeTheme.of(keyed, InputSuffixIconTheme, this.props.theme);
    return (
      <button
        type="button"
        class={css.icon}
        style={InputSuffixIconTheme.style(theme)}
        aria-label={label}
        aria-pressed={pressed}
        // Keeps the focus in the input, so that the keyboard stays open.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onPressed}
      >
        {icon && <Icon name={icon} size={size ?? theme.size} />}
      </button>
    );
  }
}
