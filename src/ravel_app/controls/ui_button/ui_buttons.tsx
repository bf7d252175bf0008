// Group of the buttons of a page, dialog or sheet.
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_buttons.module.css';
import { UiButtonsTheme } from './ui_buttons_theme';

type Props = ThemeKey & {
  /**
   * Minimum widths of the first buttons in a horizontal group, in pixels: `[200]` sets that of the first button. All
   * buttons are equally wide, unless a minimum prevents that.
   */
  widths?: readonly number[];
  children: ComponentChildren;
};

export class UiButtons extends State<Props> {
  build(): ComponentChildren {
    const { widths, children } = this.props;
    const theme = CascadeTheme.of(this, UiButtonsTheme);
    const firstColumns = widths?.map((width) => `minmax(${width}px, 1fr)`).join(' ');
    return (
      <div
        class={`${css[theme.direction]} ${theme.scrollable ? css.scrollable : ''}`}
        style={{ ...UiButtonsTheme.style(theme), '--first-columns': firstColumns }}
      >
        {children}
      </div>
    );
  }
}
