// The buttons of a page, dialog or sheet, as a group.
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_buttons.module.css';
import { UiButtonsTheme } from './ui_buttons_theme';

export class UiButtons extends State<ThemeKey & { children: ComponentChildren }> {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, UiButtonsTheme);
    return (
      <div class={css[theme.direction]} style={UiButtonsTheme.style(theme)}>
        {this.props.children}
      </div>
    );
  }
}
