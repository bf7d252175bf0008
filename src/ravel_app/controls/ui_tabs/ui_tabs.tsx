// The bar of a page's tabs. The page shows the content of the selected one itself, by the value of the control.
import type { ComponentChildren } from 'preact';
import { automationHook } from '~/ravel_app/controls/element/automation_hook';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_tabs.module.css';
import { UiTabsTheme } from './ui_tabs_theme';

export type GTab<T = unknown> = { readonly value: T; readonly text: string };

type Props = ThemeKey & {
  /** Holds the value of the selected tab; without a value the first one is selected. */
  control: FormControl<unknown>;
  tabs: readonly GTab[];
};

export class UiTabs extends FormController(State<Props>) {
  readonly controller = this.props.control;

  build(): ComponentChildren {
    const { name, tabs } = this.props;
    const theme = CascadeTheme.of(this, UiTabsTheme);
    const { value = tabs[0]?.value } = this.controller;
    return (
      <div
        {...automationHook('ui_tabs', name)}
        class={`${css.bar} ${theme.showDivider ? css.divided : ''}`}
        style={UiTabsTheme.style(theme)}
        role="tablist"
      >
        {tabs.map((tab) => {
          const selected = tab.value === value;
          return (
            <button
              key={tab.value}
              ref={selected ? showWhole : null}
              class={css.tab}
              type="button"
              role="tab"
              aria-selected={selected}
              onClick={() => this.select(tab)}
            >
              <span class={css.box}>{tab.text}</span>
            </button>
          );
        })}
      </div>
    );
  }

  private select({ value }: GTab): void {
    this.controller.setValue(value, { onlyOwner: true });
    this.redraw();
  }
}

/** Scrolls the bar, and only the bar, until the tab stands in its middle. */
function showWhole(tab: HTMLElement | null): void {
  const bar = tab?.parentElement;
  if (!tab || !bar) return;
  bar.scrollTo({ left: tab.offsetLeft - (bar.clientWidth - tab.offsetWidth) / 2, behavior: 'smooth' });
}
