// The dates that the customer picks in the calendar sheet, one or a range.
import { units } from '~/ravel_app/controls/ui_date_picker/calendar_units';

export type Selection = {
  /** In place of a range: the date. */
  readonly start?: Date;
  readonly end?: Date;
  /** The day tapped last, until another view was opened. A second tap takes it back. */
  readonly tapped?: Date;
};

export function tapDay({ start, end, tapped }: Selection, day: Date, range: boolean): Selection {
  const waiting = range && start && !end ? start : undefined;
  const again = tapped && units.day.cellOf(tapped) === units.day.cellOf(day);
  if (again && (waiting || !range)) return {};
  if (!waiting) return { start: day, tapped: day };
  return day < waiting ? { start: day, end: waiting, tapped: day } : { start: waiting, end: day, tapped: day };
}

/** What can be handed over: the date, or both ends of the range. */
export function picked({ start, end }: Selection, range: boolean, allowSingleDay: boolean): Date[] | undefined {
  if (!start || !range) return start && [start];
  const last = end ?? (allowSingleDay ? start : undefined);
  return last && [start, last];
}
