// Calendar that shows one month, year or decade at a time, with arrows to the previous and the next one.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { State } from '~/toolkit/state';
import { onArrowKey } from './arrow_keys';
import css from './calendar.module.css';
import { CalendarGrid, CalendarTitle, type GridProps, Weekdays } from './calendar_grid';
import { type CalendarViewType, calendarGrids } from './calendar_grids';

type Props = Omit<GridProps, 'grid' | 'paged'> & {
  /** The calendar opens with the month, year or decade that contains this date. */
  displayedDate: Date;
  onChangeViewType(view: CalendarViewType, date: Date): void;
};

export class PagedCalendar extends State<Props> {
  private gridNumber = calendarGrids[this.props.view].gridOf(this.props.displayedDate);
  private direction: 'back' | 'forward' | undefined;

  build(): ComponentChildren {
    const { gridNumber } = this;
    const { bounds, view, texts } = this.props;
    const { gridOf } = calendarGrids[view];
    const gridProps = { ...this.props, grid: gridNumber, paged: true };
    return (
      <section
        class={css.pages}
        aria-label="Календарь"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: from here the arrow keys move the focus to the cells
        tabIndex={0}
        onKeyDown={onArrowKey}
      >
        <div class={css.header}>
          {this.arrow('back', 'Раньше', gridNumber > gridOf(bounds.min))}
          <CalendarTitle {...gridProps} />
          {this.arrow('forward', 'Позже', gridNumber < gridOf(bounds.max))}
        </div>
        {view === 'day' && <Weekdays texts={texts} />}
        <div key={gridNumber} class={this.direction && css[this.direction]}>
          <CalendarGrid {...gridProps} />
        </div>
      </section>
    );
  }

  private arrow(turn: 'back' | 'forward', label: string, enabled: boolean) {
    const onClick = () => {
      this.gridNumber += turn === 'back' ? -1 : 1;
      this.direction = turn;
      this.redraw();
    };
    return (
      <button type="button" class={css.arrow} aria-label={label} disabled={!enabled} onClick={onClick}>
        <Icon name={turn === 'back' ? 'arrow_left' : 'arrow_right'} size={20} />
      </button>
    );
  }
}
