// A list of rows that lead to other pages, each with its icon.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { Dictionary } from '~/toolkit/dictionary';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';
import { CbrPmDetailsTheme } from './cbr_pm_details_theme';
import css from './link_list.module.css';

export type LinkRowItem = {
  readonly icon?: string | undefined;
  readonly title: string;
  readonly route: string;
  /** What the page is opened with. */
  readonly args?: Dictionary;
  /** What a tap does in place of opening the page over this one. */
  open?(): Promise<unknown>;
};

/** The host scans the code itself, and then opens the page of the payment. */
const pagesBehind = new Map([['payment/qr', 'petition/wallet_c2b_transfer']]);

/** Whether the application has the page to which the route leads. */
export function leadsSomewhere(route: string): boolean {
  return route !== '' && Injector.get(NavigatorKey).rootState.hasPage(pagesBehind.get(route) ?? route);
}

/** The links without those that lead nowhere; nothing when none is left. */
export function linkList(links: readonly LinkRowItem[]): ComponentChildren {
  const open = links.filter(({ route }) => leadsSomewhere(route));
  return open.length > 0 && <LinkList links={open} />;
}

/** Shows every link that it is given. */
export class LinkList extends State<{ links: readonly LinkRowItem[] }> {
  private isOpening = false;

  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    return (
      <ul class={css.links} style={CbrPmDetailsTheme.style(theme)}>
        {this.props.links.map((link) => (
          <li key={link.route}>
            <button class={css.link} type="button" onClick={() => this.open(link)}>
              <span class={css.icon} style={theme.actionIconDecoration}>
                {link.icon && <Icon name={link.icon} size={theme.actionIconSize} />}
              </span>
              <span style={theme.linkRowTextStyle}>{link.title}</span>
            </button>
          </li>
        ))}
      </ul>
    );
  }

  /** A page can take a moment to load: a second tap doesn't open it twice. */
  private async open(link: LinkRowItem): Promise<void> {
    if (this.isOpening) return;
    this.isOpening = true;
    const opened = link.open?.() ?? navigatorOf(this).pushNamed(link.route, link.args);
    await opened.catch(console.error);
    this.isOpening = false;
  }
}
