// One grid of a calendar (a month, a year or a decade) and its title. Calendars show these grids in a scrolling list or
// one at a time.
import css from './calendar.module.css';
import { type Bounds, type CalendarViewType, calendarGrids, daysBefore } from './calendar_grids';
import type { CalendarTexts } from './calendar_texts';

export type GridProps = {
  view: CalendarViewType;
  /** Number of the grid, as returned by `gridOf` in `calendarGrids`. */
  grid: number;
  bounds: Bounds;
  texts: CalendarTexts;
  /** The highlighted date, or the start of the highlighted range if `end` is set. */
  start?: Date;
  end?: Date;
  /**
   * Whether the calendar shows one grid at a time, with arrows. The grid of a decade then has two more years that can
   * be picked: the year before the decade and the year after it.
   */
  paged?: boolean;
  /** Called with the picked day, or with the first day of the picked month or year. */
  onPick(date: Date): void;
};

export function CalendarGrid({ view, grid, bounds, texts, start, end, paged = false, onPick }: GridProps) {
  const { cells, cellOf, columns, rowHeight, limits } = calendarGrids[view];
  const [first, last] = limits(bounds, grid, paged);
  const [from, to = from] = [start, end].map((date) => date && cellOf(date));
  const now = cellOf(new Date());
  return (
    <div
      class={`${css.grid} ${css[view]} ${paged ? css.paged : ''}`}
      style={{ '--columns': paged && view !== 'day' ? 4 : columns, '--row-height': `${rowHeight}px` }}
    >
      {cells(grid).map((date, index) => {
        const cell = cellOf(date);
        const ranged = from !== undefined && to !== undefined && from < to && from <= cell && cell <= to;
        const edge = cell === from ? css.from : cell === to ? css.to : '';
        return (
          <button
            key={cell}
            type="button"
            class={`${css.cell} ${ranged ? `${css.ranged} ${edge}` : ''}`}
            style={view === 'day' && index === 0 ? { gridColumnStart: daysBefore(grid) + 1 } : undefined}
            // The tab key skips the cells, because there are too many. The arrow keys reach them.
            tabIndex={-1}
            disabled={cell < first || cell > last}
            aria-label={texts.spoken(view, date)}
            aria-current={cell === now ? 'date' : undefined}
            aria-pressed={cell === from || cell === to || undefined}
            onClick={() => onPick(date)}
          >
            {texts.cell(view, date)}
          </button>
        );
      })}
    </div>
  );
}

type TitleProps = Pick<GridProps, 'view' | 'grid' | 'texts' | 'paged'> & {
  /**
   * Called when the customer taps the month or the year in the title. The calendar must then show the months of the
   * year, or the years of the decade, to which `date` belongs.
   */
  onChangeViewType(view: CalendarViewType, date: Date): void;
};

export function CalendarTitle({ view, grid, texts, paged, onChangeViewType }: TitleProps) {
  if (view === 'year') return <span class={css.title}>{`${grid * 10} - ${grid * 10 + (paged ? 10 : 9)}`}</span>;
  const date = calendarGrids[view].cells(grid)[0] as Date;
  const parts = view === 'day' ? (['month', 'year'] as const) : (['year'] as const);
  return (
    <span class={css.title}>
      {parts.map((part) => (
        <button key={part} class={css.part} type="button" tabIndex={-1} onClick={() => onChangeViewType(part, date)}>
          {texts.cell(part, date)}
        </button>
      ))}
    </span>
  );
}

/** Names of the weekdays above the columns. */
export function Weekdays({ texts }: { texts: CalendarTexts }) {
  return (
    <div class={css.weekdays} aria-hidden="true">
      {texts.weekdays.map((day) => (
        <span key={day}>{day}</span>
      ))}
    </div>
  );
}
