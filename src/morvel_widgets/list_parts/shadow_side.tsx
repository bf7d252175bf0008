// The rounded edge of the card that a list lies on, with its soft shadow: as if the page below it ended there.
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './shadow_side.module.css';
import { ShadowTopTheme } from './shadow_top_theme';

type Props = ThemeKey & { direction?: 'top' | 'bottom'; withoutShadow?: boolean };

export class ShadowSide extends State<Props> {
  build(): ComponentChildren {
    const { direction = 'top', withoutShadow } = this.props;
    return (
      <div
        class={`${css.side} ${css[direction]} ${withoutShadow ? css.withoutShadow : ''}`}
        style={ShadowTopTheme.style(CascadeTheme.of(this, ShadowTopTheme))}
      />
    );
  }
}
