// A simple form: its elements one under the other, in the distances of its theme.
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import look from './form_scaffold.module.css';
import { FormScaffoldTheme, ParagraphTheme } from './form_scaffold_theme';

type Props = ThemeKey & { children?: ComponentChildren };

export class FormScaffold extends State<Props> {
  build(): ComponentChildren {
    return (
      <div class={look.form} style={FormScaffoldTheme.style(CascadeTheme.of(this, FormScaffoldTheme))}>
        {this.props.children}
      </div>
    );
  }
}

/** A gap of this height, in place of the form's own; an infinite one takes the free room of its row or column. */
export function SpaceBetween({ size }: { size: number }) {
  const style = Number.isFinite(size) ? { flex: 'none', height: `${size}px` } : { flex: '1' };
  return <div class={look.space} style={style} />;
}

export class Paragraph extends State<Props> {
  build(): ComponentChildren {
    return (
      <p class={look.paragraph} style={ParagraphTheme.style(CascadeTheme.of(this, ParagraphTheme))}>
        {this.props.children}
      </p>
    );
  }
}
