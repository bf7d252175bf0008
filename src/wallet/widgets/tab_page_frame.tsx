// Pages under a bar of tabs. The customer switches between the pages with a tap or a swipe.
import { type ComponentChildren, createRef } from 'preact';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { type GTab, UiTabs } from '~/ravel_app/controls/ui_tabs/ui_tabs';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import css from './tab_page_frame.module.css';

type Props = {
  /** The value of the selected tab. The first tab is selected at the start. */
  control: FormControl<unknown>;
  tabs: readonly GTab[];
  /** One page for each tab, in the same order. */
  pages: readonly ComponentChildren[];
};

export class TabPageFrame extends UnSubscriber(State<Props>) {
  private readonly row = createRef<HTMLDivElement>();

  override initState(): void {
    super.initState();
    const { control, tabs } = this.props;
    control.setValue(tabs[0]?.value);
    this.subscriptions.add(control.valueChanges.subscribe(() => this.showPage()));
  }

  build(): ComponentChildren {
    const { control, tabs, pages } = this.props;
    return (
      <div class={css.frame}>
        {tabs.length > 1 && (
          <div class={css.tabs}>
            <UiTabs control={control} tabs={tabs} />
          </div>
        )}
        <div ref={this.row} class={css.pages} onScroll={() => this.selectShownTab()}>
          {pages.map((page, index) => (
            <ScrollArea key={tabs[index]?.value} class={css.page}>
              {page}
            </ScrollArea>
          ))}
        </div>
      </div>
    );
  }

  /** The index of the page that takes up most of the screen. */
  private get shownIndex(): number {
    const row = this.row.current;
    return row ? Math.round(row.scrollLeft / row.clientWidth) : 0;
  }

  private showPage(): void {
    const { control, tabs } = this.props;
    const index = tabs.findIndex((tab) => tab.value === control.value);
    const row = this.row.current;
    if (row && index >= 0 && index !== this.shownIndex) row.scrollLeft = index * row.clientWidth;
  }

  private selectShownTab(): void {
    this.props.control.setValue(this.props.tabs[this.shownIndex]?.value);
  }
}
