// What a page shows in place of content that is still loading.
import type { ComponentChildren } from 'preact';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { Ring } from './ring';
import css from './spinner.module.css';
import { SpinnerTheme } from './spinner_theme';

export class Spinner extends L10n(State<ThemeKey>) {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, SpinnerTheme);
    // The circle is 20 wide in the ring's drawing.
    const style = { ...SpinnerTheme.style(theme), '--stroke': (theme.strokeWidth * 20) / theme.width };
    return (
      <div class={css.spinner} style={style} role="status">
        <Ring />
        {this.l10n('login.loading')}
      </div>
    );
  }
}
