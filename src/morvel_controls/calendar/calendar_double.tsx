// The calendar sheet, in which the customer picks a date or a range. To reach a distant date, the customer can switch
// to lists of months and years.
import type { ComponentChildren } from 'preact';
import { Config } from '~/ravel_app/config/config';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { CalendarGrid, CalendarTitle, Weekdays } from '~/ravel_app/controls/ui_date_picker/calendar_grid';
import { type CalendarViewType, calendarGrids, headerHeight } from '~/ravel_app/controls/ui_date_picker/calendar_grids';
import { CalendarItemTheme } from '~/ravel_app/controls/ui_date_picker/calendar_item_theme';
import { type CalendarTexts, calendarTexts } from '~/ravel_app/controls/ui_date_picker/calendar_texts';
import { PagedCalendar } from '~/ravel_app/controls/ui_date_picker/paged_calendar';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import css from './calendar_double.module.css';
import { completeSelection, type Selection, tapDay } from './calendar_selection';
import { CalendarTheme } from './calendar_theme';
import { PositionRangeScroll } from './position_range_scroll';

type Options = {
  /** True to pick a range, false to pick a single date. The single date is passed as `startDate`. */
  range: boolean;
  startDate?: Date;
  endDate?: Date;
  minDate?: Date;
  maxDate?: Date;
};

/**
 * Returns the route of the calendar sheet. The sheet closes with the picked date, with both ends of the picked range,
 * or with undefined if the customer dismisses it.
 */
export function calendarSheet(label: string, options: Options): Route<readonly Date[]> {
  const close = (dates?: readonly Date[]) => route.close(dates);
  const route: Route<readonly Date[]> = new Route(() => <CalendarDouble {...options} onSelect={close} />, {
    look: 'sheet',
    barrier: 'transparent',
    onBarrierTap: () => close(),
    label,
  });
  return route;
}

class CalendarDouble extends L10n(State<Options & { onSelect(dates: readonly Date[]): void }>) {
  private readonly config = Injector.find(Config);
  private readonly usePagedCalendar = this.config?.get('ovant.use.paged.calendar') === true;
  private readonly allowSingleDay = this.config?.get('ovant.allow.single.day.in.date.range.calendar') === true;
  private readonly bounds = {
    min: this.props.minDate ?? new Date(1900, 0, 1),
    max: this.props.maxDate ?? new Date(2100, 11, 31),
  };
  private selection: Selection = {
    start: this.props.startDate,
    end: this.props.endDate,
    // `tapped` is the day on which another tap clears the selection. If a range can be a single day, a tap on the start
    // date must select this day instead.
    tapped: this.allowSingleDay ? undefined : this.props.startDate,
  };
  private viewType: CalendarViewType = 'day';
  /** The date that the current view shows when it opens. */
  private displayedDate = this.props.startDate ?? new Date();
  /** The date that is highlighted in the lists of months and years. */
  private focusDate = this.displayedDate;

  build(): ComponentChildren {
    const { viewType } = this;
    const texts = calendarTexts(this.l10n);
    const dates = completeSelection(this.selection, this.props.range, this.allowSingleDay);
    const { withSafeArea } = CascadeTheme.of(this, CalendarTheme);
    return (
      <div
        class={`${css.sheet} ${withSafeArea ? '' : css.overBars}`}
        style={CalendarItemTheme.style(CascadeTheme.of(this, CalendarItemTheme))}
      >
        <div class={css.handle} />
        <h2 class={css.title}>{this.l10n('calendar.headerText')}</h2>
        {viewType === 'day' && (
          <div class={`${css.column} ${css.weekdays}`}>
            <Weekdays texts={texts} />
          </div>
        )}
        {viewType !== 'day' && this.usePagedCalendar ? (
          <div class={css.column}>
            <PagedCalendar
              key={viewType}
              {...this.calendar(texts)}
              start={this.displayedDate}
              displayedDate={this.displayedDate}
            />
          </div>
        ) : (
          this.list(texts)
        )}
        {viewType === 'day' && (
          <div class={css.buttons}>
            <UiButton name="calendar_apply" onPressed={dates && (() => this.props.onSelect(dates))}>
              {this.l10n('calendar.apply')}
            </UiButton>
            <UiButton variant="light" onPressed={this.reset}>
              {this.l10n('calendar.reset')}
            </UiButton>
          </div>
        )}
      </div>
    );
  }

  private calendar(texts: CalendarTexts) {
    const { viewType: view, bounds, pick: onPick, setCalendarViewType: onChangeViewType } = this;
    return { view, bounds, texts, onPick, onChangeViewType };
  }

  /**
   * Draws a list of all months (or years, or decades) between the bounds. The month of the displayed date and the month
   * before it are in the list even if they are outside the bounds.
   */
  private list(texts: CalendarTexts): ComponentChildren {
    const { viewType, bounds, selection, focusDate } = this;
    const { gridOf, cells, cellOf, rows, rowHeight, rowOf } = calendarGrids[viewType];
    const shown = gridOf(this.displayedDate);
    const initial = viewType === 'day' ? shown - 1 : shown;
    // A decade's grid also shows one year before and one after the decade. For example, the grid of the 2020s shows
    // 2019 and 2030. If the last allowed day is in 2030, the list needs no grid for the 2030s.
    const shownCells = new Set(cells(shown).map(cellOf));
    const gridOfBound = (bound: Date) => (shownCells.has(cellOf(bound)) ? shown : gridOf(bound));
    const first = Math.min(gridOfBound(bounds.min), initial);
    const last = Math.max(gridOfBound(bounds.max), shown);
    const marked = viewType === 'day' ? selection : { start: focusDate };
    const calendar = { ...this.calendar(texts), start: marked.start, end: marked.end };
    return (
      <PositionRangeScroll
        key={viewType}
        label={this.l10n('calendar.headerText')}
        itemCount={last - first + 1}
        initialIndex={initial - first}
        fullyVisibleIndex={shown - first}
        visibleOffset={headerHeight + (rowOf(this.displayedDate) + 1) * rowHeight}
        itemHeight={(index) => headerHeight + rows(first + index) * rowHeight}
        gap={32}
        itemBuilder={(index) => (
          <div class={css.column}>
            <div class={css.sticky}>
              <CalendarTitle {...calendar} grid={first + index} />
            </div>
            <CalendarGrid {...calendar} grid={first + index} />
          </div>
        )}
      />
    );
  }

  private readonly setCalendarViewType = (view: CalendarViewType, date: Date): void => {
    this.viewType = view;
    this.displayedDate = date;
    this.focusDate = date;
    this.selection = { ...this.selection, tapped: undefined };
    this.redraw();
  };

  private readonly pick = (date: Date): void => {
    if (this.viewType === 'month') {
      this.setCalendarViewType('day', date);
      return;
    }
    if (this.viewType === 'day') {
      this.selection = tapDay(this.selection, date, this.props.range);
    } else {
      this.viewType = 'month';
      this.displayedDate = new Date(date.getFullYear(), this.focusDate.getMonth(), 1);
    }
    this.redraw();
  };

  private readonly reset = (): void => {
    this.selection = {};
    this.redraw();
  };
}
