// Tab bar. The page itself must show the content of the selected tab, whose value is in `control`.
import { type ComponentChildren, createRef } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { automationAttributes } from '~/ravel_app/controls/element/automation_attributes';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { ScrollSentinel } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import css from './ui_tabs.module.css';
import { UiTabsTheme } from './ui_tabs_theme';

export type GTab<T = unknown> = {
  readonly value: T;
  readonly text?: string;
  /** Name of the icon above the text. */
  readonly icon?: string;
  /** CSS distance between the icon and the text. Default: 10 pixels. */
  readonly iconMargin?: string;
  /** Shown instead of the text. */
  readonly child?: ComponentChildren;
};

type Props = ThemeKey & {
  /** Holds the value of the selected tab. If no tab has that value, the first tab is selected. */
  control: FormControl<unknown>;
  tabs: readonly GTab[];
};

class DefaultTabs extends State<Props> {
  private readonly bar = createRef<HTMLDivElement>();
  /** Scrolls the selected tab into view, after each selection and when the phone is rotated. */
  private readonly resizeObserver = new ResizeObserver(([entry]) => entry && scrollToSelected(entry.target));

  override dispose(): void {
    this.resizeObserver.disconnect();
    super.dispose();
  }

  build(): ComponentChildren {
    const { name, control, tabs } = this.props;
    const theme = CascadeTheme.of(this, UiTabsTheme);
    const chosen = tabs.find(({ value }) => value === control.value) ?? tabs[0];
    const isHigh = tabs[0]?.icon && tabs[0].text;
    return (
      <div
        {...automationAttributes('ui_tabs', name)}
        ref={this.bar}
        class={`${css.bar} ${theme.showDivider ? css.divided : ''} ${isHigh ? css.high : ''}`}
        style={UiTabsTheme.style(theme)}
        role="tablist"
      >
        <ScrollSentinel area={this.bar} />
        {tabs.map((tab) => (
          <button
            key={tab.value}
            ref={tab === chosen ? this.observeBar : null}
            class={css.tab}
            type="button"
            role="tab"
            aria-selected={tab === chosen}
            onClick={() => control.setValue(tab.value, { onlyOwner: true })}
          >
            <span class={css.box}>
              {tab.icon && (
                <span class={css.icon} style={{ marginBottom: tab.iconMargin }}>
                  <Icon name={tab.icon} />
                </span>
              )}
              {tab.child ?? tab.text}
            </span>
          </button>
        ))}
        <ScrollSentinel area={this.bar} />
      </div>
    );
  }

  /**
   * `ref` callback of the selected tab. Begins to observe the bar anew, because a `ResizeObserver` always fires at the
   * start. This scrolls to the tab.
   */
  private readonly observeBar = (tab: HTMLElement | null): void => {
    this.resizeObserver.disconnect();
    if (tab?.parentElement) this.resizeObserver.observe(tab.parentElement);
  };
}

/** Scrolls the selected tab to the middle of the bar. `scrollIntoView` would also scroll the page. */
function scrollToSelected(bar: Element): void {
  const tab = bar.querySelector<HTMLElement>('[aria-selected="true"]');
  if (tab) bar.scrollTo({ left: tab.offsetLeft - (bar.clientWidth - tab.offsetWidth) / 2, behavior: 'smooth' });
}

export const UiTabs = replaceable('UiTabs', DefaultTabs);
