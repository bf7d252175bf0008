// A simple form: its elements one under the other, in the distances of its theme.
import { type ComponentChild, type ComponentChildren, isValidElement, toChildArray } from 'preact';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import { UiSwitch } from '~/ravel_app/controls/ui_switch/ui_switch';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import look from './form_scaffold.module.css';
import { FormScaffoldTheme, ParagraphTheme } from './form_scaffold_theme';

type Props = ThemeKey & { children?: ComponentChildren };

/** An element with a margin of its own keeps that. */
export class FormScaffold extends State<Props & { mainAxisAlignment?: 'start' | 'center' | 'end' }> {
  build(): ComponentChildren {
    const { children, mainAxisAlignment } = this.props;
    const theme = CascadeTheme.of(this, FormScaffoldTheme);
    const style = { ...FormScaffoldTheme.style(theme), ...theme.decoration, justifyContent: mainAxisAlignment };
    return (
      <div class={look.form} style={style}>
        {toChildArray(children).map(groupSwitch)}
      </div>
    );
  }
}

/** A switch stands in one row with the label that follows it. */
function groupSwitch(child: ComponentChild, index: number, all: readonly ComponentChild[]): ComponentChild {
  const [before, after] = [all[index - 1], all[index + 1]];
  if (isA(UiLabel, child) && isA(UiSwitch, before)) return null;
  if (!isA(UiSwitch, child)) return child;
  return (
    <div class={look.switch}>
      {child}
      {isA(UiLabel, after) && after}
    </div>
  );
}

const isA = (kind: unknown, child: ComponentChild) => isValidElement(child) && child.type === kind;

/** The title of a part of the form, close to what is around it. */
export const BlockTitle = ({ children }: Props) => <h2 class={`${look.space} ${look.title}`}>{children}</h2>;

/** Takes the free height of the form. */
export const Expanded = ({ children }: Props) => <div class={look.expanded}>{children}</div>;

/** What follows it is the form's footer, and begins without a gap. */
export const FooterStart = () => <SpaceBetween size={0} />;

/** Between a switch and a label it keeps them from standing in one row. */
export const Break = () => null;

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
