// Compact button that looks like a link with an icon, for actions such as a download.
import type { ComponentChildren } from 'preact';
import { automationAttributes } from '~/ravel_app/controls/element/automation_attributes';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_text_button.module.css';
import { UiTextButtonTheme } from './ui_text_button_theme';

type Props = ThemeKey & { icon: string; onTap?(): void; children: ComponentChildren };

export class UiTextButton extends State<Props> {
  build(): ComponentChildren {
    const { name, icon, onTap, children } = this.props;
    const theme = CascadeTheme.of(this, UiTextButtonTheme);
    return (
      <button
        {...automationAttributes('ui_text_button', name)}
        class={`${css.link} ${theme.iconFirst ? css.iconFirst : ''}`}
        style={UiTextButtonTheme.style(theme)}
        type="button"
        disabled={!onTap}
        onClick={onTap}
      >
        <span class={css.text}>{children}</span>
        {!theme.hideIcon && <Icon class={css.icon} name={icon} size={theme.iconSize} />}
      </button>
    );
  }
}
