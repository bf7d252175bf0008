// The upper edge of a page's body, with rounded corners and a soft shadow.
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './shadow_side.module.css';
import { ShadowTopTheme } from './shadow_top_theme';

export class ShadowTop extends State<ThemeKey> {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, ShadowTopTheme);
    return <div class={`${css.side} ${css.top}`} style={ShadowTopTheme.style(theme)} />;
  }
}
