// The header that opens and closes a `CollapseWidget`.
import type { ComponentChildren } from 'preact';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './collapse.module.css';
import { CollapseExpansionTheme } from './collapse_expansion_theme';

type Props = {
  /** The block's own control. */
  expanded: FormControl<boolean>;
  /** What the header shows, if it is to follow the block later; set it in the block's `onAnimationEnd`. */
  animate?: FormControl<boolean>;
  theme?: CollapseExpansionTheme;
} & (
  | { /** The text of the open and of the closed block. */ locale: { collapse?: string; expanded?: string } }
  | { /** A header of the page's own. */ builder(open: boolean): ComponentChildren }
);

export class CollapseTitle extends UnSubscriber(State<Props>) {
  override initState(): void {
    super.initState();
    const { expanded, animate } = this.props;
    for (const control of [expanded, animate]) {
      this.subscriptions.add(control?.valueChanges.subscribe(() => this.redraw()));
    }
  }

  build(): ComponentChildren {
    const { expanded, animate = expanded, theme } = this.props;
    const look = CascadeTheme.of(this, CollapseExpansionTheme, theme);
    return (
      <button
        class={css.title}
        style={CollapseExpansionTheme.style(look)}
        type="button"
        aria-expanded={expanded.value === true}
        onClick={() => expanded.setValue(!expanded.value)}
      >
        {this.content(animate.value === true)}
      </button>
    );
  }

  private content(open: boolean): ComponentChildren {
    if ('builder' in this.props) return this.props.builder(open);
    const { collapse, expanded } = this.props.locale;
    return (
      <>
        {open ? collapse : expanded}
        <Icon name={open ? 'arrow_drop_up' : 'arrow_drop_down'} />
      </>
    );
  }
}
