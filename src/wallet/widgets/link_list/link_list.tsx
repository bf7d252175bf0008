// A list of links to other pages, each with an icon.
import type { ComponentChildren } from 'preact';
import { timer } from 'rxjs';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { Dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import { hasPage, openPage, replacePage, showIfFailed } from '~/wallet/widgets/open_page';
import { ActionIcon } from './action_icon';
import { CbrPmDetailsTheme } from './cbr_pm_details_theme';
import css from './link_list.module.css';

export type LinkRowItem = {
  readonly icon?: string;
  /** Shown instead of the icon. */
  readonly image?: ComponentChildren;
  readonly title: string;
  /** The name of the page that a tap opens. */
  readonly route?: string;
  /** The arguments for the opened page. */
  readonly args?: Dictionary;
  /** Whether the opened page replaces the page with the list. */
  readonly replaces?: boolean;
  /** Called on a tap, instead of opening the page `route`. */
  open?(): Promise<unknown>;
};

type Props = {
  links: readonly LinkRowItem[];
  /** Separates the rows by the theme's `infoSpacing`, without any padding. */
  isSpaced?: boolean;
};

/** Leaves out links to pages that the application doesn't have, because settings can add links to any page. */
export class LinkList extends UnSubscriber(State<Props>) {
  override initState(): void {
    super.initState();
    const preload = () => {
      for (const { route = '' } of this.props.links) Injector.find(NavigatorKey)?.root.current?.preload(route);
    };
    // Load the code of the linked pages in advance, while the customer is reading the list.
    this.subscriptions.add(timer(1000).subscribe(() => requestIdleCallback(preload)));
  }

  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    const links = this.props.links.filter(({ open, route = '' }) => open || hasPage(route));
    return (
      <ul class={`${css.links} ${this.props.isSpaced ? css.spaced : ''}`} style={CbrPmDetailsTheme.style(theme)}>
        {links.map((link, index) => (
          <li key={index}>
            <button class={css.link} type="button" onClick={() => this.follow(link)}>
              {link.image ?? <ActionIcon name={link.icon} />}
              <span style={theme.linkRowTextStyle}>{link.title}</span>
            </button>
          </li>
        ))}
      </ul>
    );
  }

  private follow({ open, route = '', args, replaces }: LinkRowItem): void {
    if (open) showIfFailed(this, open());
    else if (replaces) replacePage(this, route, args);
    else openPage(this, route, args);
  }
}
