// A simple form. Its elements are below one another, with gaps that the theme sets.
import { type ComponentChild, type ComponentChildren, isValidElement, toChildArray } from 'preact';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import { UiSwitch } from '~/ravel_app/controls/ui_switch/ui_switch';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './form_scaffold.module.css';
import { FormScaffoldTheme, ParagraphTheme } from './form_scaffold_theme';

type Props = ThemeKey & { children?: ComponentChildren };

/** Gives every element the margin `elementPadding` from the theme, except elements that set a margin themselves. */
export class FormScaffold extends State<Props & { mainAxisAlignment?: 'start' | 'center' | 'end' }> {
  build(): ComponentChildren {
    const { children, mainAxisAlignment } = this.props;
    const theme = CascadeTheme.of(this, FormScaffoldTheme);
    const style = { ...FormScaffoldTheme.style(theme), ...theme.decoration, justifyContent: mainAxisAlignment };
    return (
      <div class={css.form} style={style}>
        {toChildArray(children).map(groupSwitch)}
      </div>
    );
  }
}

/** Puts a switch in one row with the label that follows it. */
function groupSwitch(child: ComponentChild, index: number, all: readonly ComponentChild[]): ComponentChild {
  const [before, after] = [all[index - 1], all[index + 1]];
  if (isElementOf(UiLabel, child) && isElementOf(UiSwitch, before)) return null;
  if (!isElementOf(UiSwitch, child)) return child;
  return (
    <div class={css.switch}>
      {child}
      {isElementOf(UiLabel, after) && after}
    </div>
  );
}

const isElementOf = (kind: unknown, child: ComponentChild) => isValidElement(child) && child.type === kind;

/** Title of a part of the form, without gaps above and below. */
export const BlockTitle = ({ children }: Props) => <h2 class={`${css.space} ${css.title}`}>{children}</h2>;

/** Fills the free height of the form. */
export const Expanded = ({ children }: Props) => <div class={css.expanded}>{children}</div>;

/** Marks the start of the form's footer, which has no gap above it. */
export const FooterStart = () => <SpaceBetween size={0} />;

/** Put this between a switch and a label to prevent them from sharing a row. */
export const Break = () => null;

/** A gap of this many pixels, instead of the form's own gap. `Infinity` fills the free space of the row or column. */
export function SpaceBetween({ size }: { size: number }) {
  const style = Number.isFinite(size) ? { flex: 'none', height: `${size}px` } : { flex: '1' };
  return <div class={css.space} style={style} />;
}

export class Paragraph extends State<Props> {
  build(): ComponentChildren {
    return (
      <p class={css.paragraph} style={ParagraphTheme.style(CascadeTheme.of(this, ParagraphTheme))}>
        {this.props.children}
      </p>
    );
  }
}
