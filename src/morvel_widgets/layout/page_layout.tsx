// The frame of pages: a title bar with a back button, and a body that scrolls and ends above the keyboard.
import type { ComponentChildren } from 'preact';
import { goBack } from '~/morvel_core/native_service';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import { Frame } from './frame';
import { MobileHeader } from './mobile_header';
import { MorvelScaffoldTheme } from './morvel_scaffold_theme';
import css from './page_layout.module.css';

type Props = {
  /** The variant of `MorvelScaffoldTheme`. */
  variant: 'simple' | 'summary' | 'login';
  withTitle?: boolean;
  children?: ComponentChildren;
};

export class PageLayout extends Frame(State<Props>) {
  build(): ComponentChildren {
    const { withTitle, children } = this.props;
    const theme = CascadeTheme.of(this, MorvelScaffoldTheme);
    return (
      <div class={css.layout} style={MorvelScaffoldTheme.style(theme)}>
        {withTitle && this.titleBar()}
        <ScrollArea class={css.body}>{children}</ScrollArea>
      </div>
    );
  }

  /** The back button, the page's title, and an action if the page has one. */
  private titleBar(): ComponentChildren {
    const page = this.routerLayout?.currentPage;
    return (
      <header class={css.header}>
        <button class={css.back} type="button" aria-label="Назад" onClick={() => goBack(this)}>
          <Icon name="arrow_back" />
        </button>
        <h1 class={css.title}>{this.routerLayout?.title}</h1>
        {page instanceof MobileHeader && page.getActionWidget()}
      </header>
    );
  }
}

export const simpleLayout = (page: ComponentChildren) => (
  <PageLayout variant="simple" withTitle>
    {page}
  </PageLayout>
);
