// Elements to show above the blocks of a document: the document's state, the page's title, or anything else.
import type { ComponentChildren } from 'preact';
import { PageLayout } from '~/morvel_widgets/layout/page_layout';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { nearest, State } from '~/toolkit/state';
import css from './doc_scaffold.module.css';
import { HeaderTheme } from './doc_scaffold_themes';

type Props = {
  /** The bank's code for the document's state. The texts "stateInfos" contain the state's name under this code. */
  stateCode?: string;
  /** Shown instead of the state. */
  children?: ComponentChildren;
};

export class Header extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { stateCode, children } = this.props;
    const { label, type } = this.l10nTable(`stateInfos.${stateCode}`) ?? {};
    return (
      <div class={css.state} style={HeaderTheme.style(CascadeTheme.of(this, HeaderTheme))}>
        {children ?? <p style={{ color: petitionStateTypeToColor(type) }}>{String(label ?? '')}</p>}
      </div>
    );
  }
}

/** Shows the page's title if the layout has no title bar. */
export class TitleRouter extends UnSubscriber(State) {
  override initState(): void {
    super.initState();
    this.subscriptions.add(RouterLayout.of(this)?.listen(() => this.redraw()));
  }

  build(): ComponentChildren {
    const title = RouterLayout.of(this)?.title;
    return title && !nearest(this, PageLayout)?.props.withTitle && <h1 class={css.pageTitle}>{title}</h1>;
  }
}

const colors = new Map<unknown, string>([
  ['wait', 'var(--app-secondary-text-color)'],
  ['error', 'var(--app-error-color)'],
  ['done', 'var(--app-success-color)'],
]);

/** Returns the color of a document's state. `type` comes from the texts "stateInfos". */
export const petitionStateTypeToColor = (type: unknown): string => colors.get(type) ?? 'var(--app-text-color)';
