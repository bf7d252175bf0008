// The title bar: back, the page's title, and the action that some pages offer beside it.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';
import css from './page_layout.module.css';

/** For pages with an action in the title bar. The page registers itself with `RouterLayout.setPage`. */
export const MobileHeader = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class MobileHeader extends Base {
    abstract getActionWidget(): ComponentChildren;
  }
  return MobileHeader;
});

export class SimpleTitle extends State {
  private unlisten: (() => void) | undefined;

  override didChangeDependencies(): void {
    this.unlisten ??= RouterLayout.of(this)?.listen(() => this.redraw());
    super.didChangeDependencies();
  }

  override dispose(): void {
    this.unlisten?.();
    super.dispose();
  }

  build(): ComponentChildren {
    const host = RouterLayout.of(this);
    const page = host?.currentPage;
    return (
      <header class={css.header}>
        <button class={css.back} type="button" aria-label="Назад" onClick={() => navigatorOf(this).maybePop()}>
          <Icon name="arrow_back" />
        </button>
        <h1 class={css.title}>{host?.title}</h1>
        {page instanceof MobileHeader && page.getActionWidget()}
      </header>
    );
  }
}
