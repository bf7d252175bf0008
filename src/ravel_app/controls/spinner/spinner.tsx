// Loading indicator: a spinner with a text, shown in place of content that is still loading.
import type { ComponentChildren } from 'preact';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './spinner.module.css';
import { SpinnerIcon } from './spinner_icon';
import { SpinnerTheme } from './spinner_theme';

export class Spinner extends L10n(State<ThemeKey>) {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, SpinnerTheme);
    // Converts the stroke width from pixels to SVG units. In the SVG, the circle's diameter is 20.
    const style = { ...SpinnerTheme.style(theme), '--stroke': (theme.strokeWidth * 20) / theme.width };
    return (
      <div class={css.spinner} style={style} role="status">
        <SpinnerIcon />
        {this.l10n('login.loading')}
      </div>
    );
  }
}
