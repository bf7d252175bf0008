// The frame that pages stand in: a title bar with the way back, and a body that scrolls above the keyboard.
import type { ComponentChildren } from 'preact';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import { MorvelScaffoldTheme } from './morvel_scaffold_theme';
import css from './page_layout.module.css';
import { SimpleTitle } from './simple_title';

type Props = {
  /** The theme's variant. */
  variant: 'simple' | 'summary' | 'login';
  withTitle?: boolean;
  children?: ComponentChildren;
};

export class PageLayout extends State<Props> {
  build(): ComponentChildren {
    const { withTitle, children } = this.props;
    const theme = CascadeTheme.of(this, MorvelScaffoldTheme);
    return (
      <div class={css.layout} style={MorvelScaffoldTheme.style(theme)}>
        {withTitle && <SimpleTitle />}
        <ScrollArea class={css.body}>{children}</ScrollArea>
      </div>
    );
  }
}

export const simpleLayout = (page: ComponentChildren) => (
  <PageLayout variant="simple" withTitle>
    {page}
  </PageLayout>
);
